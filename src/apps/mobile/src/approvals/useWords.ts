import { dictionary, text } from '@corvane/core/read'
import { queryClient } from '../data/queryClient'
import { useTyped } from '../session/typed'
import { OPEN_ASKS } from './askQueries'
import type { Ask } from './asks'

const NONE: Record<string, string> = {}
const byAsk = dictionary(text)

/** The words that stand on an ask's card, on whichever screen it is shown. Those of asks that are open no more go. */
export function useWords(askId: string): [string, (words: string) => void] {
  const [written, write] = useTyped('answers', NONE, byAsk)
  const setWords = (words: string) =>
    write((old) => {
      const open = queryClient.getQueryData<Ask[]>(OPEN_ASKS)
      const waiting = Object.entries(old).filter(([id]) => !open || open.some((ask) => ask.id === id))
      return { ...Object.fromEntries(waiting), [askId]: words }
    })
  return [written[askId] ?? '', setWords]
}
