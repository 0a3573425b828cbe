import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { onceListed } from '../data/once'
import { type StringKey, useLang, useT } from '../languages/useT'
import { sayFailure } from '../service/failure'

/** What the team takes in one note or message. */
export const NOTE_CHARS = 3900

/**
 * What the person has written to the team, as a screen holds it: the list, one send at a time, one error line.
 * `lastSentIn` names what the person wrote last in an item that grows, such as a thread: a reply that was sent twice on
 * purpose is told from the first by it.
 */
export function useOutbox<Item extends { id: string }>(
  subject: 'feedback' | 'support',
  list: () => Promise<Item[]>,
  lastSentIn?: (item: Item) => string,
) {
  const t = useT()
  const lang = useLang()
  const [items, setItems] = useState<Item[]>([])
  const [isRead, setRead] = useState(false)
  const [loading, setLoading] = useState(true)
  const [sending, setSending] = useState(false)
  const [error, setError] = useState<string | null>(null)
  /** The newest listing, with what was sent since it began: its answer may not hold that yet. */
  const listing = useRef<{ sent: Item[] } | null>(null)
  const isSending = useRef(false)

  const fail = (failure: unknown, step: 'load' | 'send') =>
    setError(sayFailure<StringKey>(failure, t, `${subject}.${step}Error`, `${subject} ${step}`))

  async function refresh(): Promise<void> {
    const mine = { sent: [] as Item[] }
    listing.current = mine
    setLoading(true)
    await list().then(
      (listed) => {
        if (listing.current !== mine) return
        setItems(mine.sent.reduce(withFirst, listed))
        setRead(true)
        setError(null)
      },
      (failure) => listing.current === mine && fail(failure, 'load'),
    )
    if (listing.current === mine) setLoading(false)
  }

  /** Gives what the service kept, which now stands first in the list; null when nothing was sent. */
  async function send(
    words: string,
    isIt: (item: Item) => boolean,
    request: () => Promise<Item>,
  ): Promise<Item | null> {
    if (isSending.current) return null
    isSending.current = true
    setSending(true)
    setError(null)
    const kept = await onceListed(
      [subject, words],
      request,
      list,
      isIt,
      () => (isRead ? items : list()),
      lastSentIn,
    ).catch((failure) => void fail(failure, 'send'))
    if (kept) {
      listing.current?.sent.push(kept)
      setItems((before) => withFirst(before, kept))
    }
    isSending.current = false
    setSending(false)
    return kept ?? null
  }

  const listIn = useEffectEvent((_lang: string) => void refresh())
  useEffect(() => listIn(lang), [lang])

  /** What stands in place of an empty list. One that could not be read is not said to be empty. */
  const note = loading ? t('feedback.loading') : isRead ? t(`${subject}.empty`) : null
  return { items, loading, note, sending, error, clearError: () => setError(null), refresh, send }
}

const withFirst = <Item extends { id: string }>(items: Item[], first: Item): Item[] => [
  first,
  ...items.filter(({ id }) => id !== first.id),
]
