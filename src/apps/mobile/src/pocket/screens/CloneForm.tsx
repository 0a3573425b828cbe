/*
 * Collects an address and an entry point and passes them, trimmed, to the clone function of its
 * parent. While that function works, its progress replaces the button's label and the button stays
 * disabled, so a second clone cannot start from here.
 */
import type { CloneProgress } from '@corvane/core/pocket/sandbox/PocketHost'
import { useState } from 'react'
import { Button } from '../../controls/Button'
import { Field } from '../../controls/inputs/Field'
import { settings } from '../../platform/settings'
import type { CloneSource } from '../project'

interface CloneFormProps {
  label: string
  variant: 'primary' | 'ghost'
  /** Tells of its own failures and never rejects. Null while nothing can be cloned. */
  clone: ((source: CloneSource, progress: CloneProgress) => Promise<void>) | null
}

/** The address, the entry and the button that shows how far the clone is. */
export function CloneForm({ label, variant, clone }: CloneFormProps) {
  const [url, setUrl] = useState(settings.pocket.exampleRepo)
  const [entry, setEntry] = useState(settings.pocket.exampleEntry)
  // Null means that no clone is going on; any string, even a first 'starting', locks the button.
  const [progress, setProgress] = useState<string | null>(null)

  const start = async () => {
    if (!clone) return
    setProgress('starting')
    // A total of 0 is left out: 3 of 0 shows "Receiving 3", while 3 of 10 shows "Receiving 3/10".
    await clone({ url: url.trim(), entry: entry.trim() }, (phase, loaded, total) =>
      setProgress(`${phase} ${loaded}${total ? `/${total}` : ''}`),
    )
    // Reached after a failure too, because the clone function never rejects; a rejection would
    // leave the button locked.
    setProgress(null)
  }

  return (
    <>
      <Field code label="Repository URL" keyboardType="url" value={url} onChangeText={setUrl} />
      <Field code label="Entry point" value={entry} onChangeText={setEntry} />
      <Button
        variant={variant}
        label={progress === null ? label : `Cloning… ${progress}`}
        disabled={!clone || progress !== null}
        onPress={start}
        style={{ alignSelf: 'stretch' }}
      />
    </>
  )
}
