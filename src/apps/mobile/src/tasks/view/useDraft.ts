import { number, record, text } from '@corvane/core/read'
import { useEffect, useEffectEvent } from 'react'
import { typedPlace, useTyped } from '../../session/typed'

/** Words that were sent to a task, and its last item or run before them. */
export interface SentWords {
  text: string
  afterSeq: number
}

const sentWords = record({ text, afterSeq: number })
const sentName = (node: string, id: string) => `sent to task ${node} ${id}`

/** The words last sent to a task, while nobody knows whether they have arrived. */
export const sentPlace = (node: string, id: string) =>
  typedPlace<SentWords | null>(sentName(node, id), null, sentWords)

/**
 * What a person writes to a task. Words whose answer was lost leave it as soon as the task shows them, so that they are
 * not sent a second time. Those still being `sending` wait for their answer, which may refuse them.
 */
export function useDraft(
  { node, id, sending }: { node: string; id: string; sending: boolean },
  isShown: (sent: SentWords) => boolean,
  onShown: () => void,
) {
  const [draft, setDraft] = useTyped(`task ${node} ${id}`, '')
  const [sent, setSent] = useTyped<SentWords | null>(sentName(node, id), null, sentWords)
  const hasArrived = !sending && sent !== null && isShown(sent)
  const settle = useEffectEvent(() => {
    setDraft((now) => (now.trim() === sent?.text ? '' : now))
    setSent(null)
    onShown()
  })
  useEffect(() => {
    if (hasArrived) settle()
  }, [hasArrived])
  return [draft, setDraft, setSent] as const
}
