/*
 * Fetches a note's original on request, then plays it, offers to share it, or closes it. One abort
 * controller per load ties the request and the resulting file together, and it is kept in a ref so
 * that it outlives the load itself. The key is made of owner and path, so a change of either
 * unmounts the component, which aborts the old load and starts with empty state.
 */
import { useEffect, useRef, useState } from 'react'
import { View } from 'react-native'
import { ErrorLine } from '../../capture/Outcome'
import { useT } from '../../languages/useT'
import { shareFile } from '../../platform/files/sharing'
import { sayFailure } from '../../service/failure'
import { Action, Actions } from '../Action'
import type { NoteAttachment } from '../noteFiles'
import { fetchOriginal } from './fetchOriginal'
import { NotePlayback } from './NotePlayback'

interface NoteOriginalProps {
  owner: string
  /** Of the original, on the service. */
  path: string
}

/** The original of a cloud note, fetched when the person asks for it. */
export const NoteOriginal = (props: NoteOriginalProps) => (
  <Original key={`${props.owner} ${props.path}`} {...props} />
)

function Original({ owner, path }: NoteOriginalProps) {
  const t = useT()
  const [attachment, setAttachment] = useState<NoteAttachment | null>(null)
  const [loading, setLoading] = useState(false)
  const [error, setError] = useState('')
  /** Aborting it cancels the last load, or deletes its file. */
  const lastLoad = useRef<AbortController>(null)
  // The ref is read at unmount, not at mount, so the latest load is the one that gets aborted.
  useEffect(() => () => lastLoad.current?.abort(), [])

  function load() {
    // Closing only clears the state; the file of the closed original goes here, when it is opened
    // again, or at unmount.
    lastLoad.current?.abort()
    lastLoad.current = new AbortController()
    const { signal } = lastLoad.current
    setError('')
    setLoading(true)
    // An aborted load fails too, but nobody waits for it any more, so its failure is not shown.
    fetchOriginal(owner, path, signal, t)
      .then(setAttachment, (failure) => {
        if (!signal.aborted) setError(sayFailure(failure, t, 'playback.err.open', 'note original'))
      })
      .finally(() => setLoading(false))
  }

  // A failed share leaves the attachment in place, so the person can press again.
  const share = (file: NoteAttachment) =>
    shareFile(file, t('playback.shareTitle')).catch((failure) =>
      setError(sayFailure(failure, t, 'playback.err.save', 'note download')),
    )

  return (
    <View style={{ gap: 10 }}>
      {attachment && <NotePlayback attachment={attachment} />}
      <Actions>
        {attachment && <Action label={t('playback.download')} onPress={() => share(attachment)} />}
        {/* One button for both, so that the focus stays on it. */}
        <Action
          label={t(attachment ? 'playback.close' : loading ? 'playback.loading' : 'playback.open')}
          disabled={loading}
          onPress={attachment ? () => setAttachment(null) : load}
        />
      </Actions>
      <ErrorLine text={error} />
    </View>
  )
}
