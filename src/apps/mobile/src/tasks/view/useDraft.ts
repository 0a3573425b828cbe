import { number, record, text } from '@corvane/core/read'
import { useEffect, useEffectEvent } from 'react'
import { typedPlace, useTyped } from '../../session/typed'
import { draftAfter } from './composing'

/** Words that were sent to a task, and its last item or run before them. */
export interface SentWords {
  text: string
  afterSeq: number
}

const sentWords = record({ text, afterSeq: number })
const draftName = (node: string, id: string) => `task ${node} ${id}`
const sentName = (node: string, id: string) => `sent to task ${node} ${id}`

/** The words last sent to a task, while nobody knows whether they have arrived. */
export function sentPlace(node: string, id: string) {
  const draft = typedPlace(draftName(node, id), '', text)
  const sent = typedPlace<SentWords | null>(sentName(node, id), null, sentWords)
  return {
    ...sent,
    /** They leave the field, once, and what was typed meanwhile stays. */
    arrived(words: string): void {
      if (sent.get()?.text !== words) return
      sent.set(null)
      draft.set((now) => draftAfter(words, now))
    },
  }
}

/**
 * What a person writes to a task. What was sent leaves it as soon as the task shows it: its answer may come late or
 * never, and it must not go out a second time.
 */
export function useDraft(
  { node, id }: { node: string; id: string },
  isShown: (sent: SentWords) => boolean,
  onShown: () => void,
) {
  const [sent] = useTyped<SentWords | null>(sentName(node, id), null, sentWords)
  const hasArrived = sent !== null && isShown(sent)
  const settle = useEffectEvent(() => {
    if (sent) sentPlace(node, id).arrived(sent.text)
    onShown()
  })
  useEffect(() => {
    if (hasArrived) settle()
  }, [hasArrived])
  return useTyped(draftName(node, id), '')
}
