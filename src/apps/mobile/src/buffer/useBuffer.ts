/*
 * Keeps one screen's copy of the buffer and the requests that change it. Polling runs while the
 * screen is focused and the session is no longer loading, and every successful read replaces the
 * view. Sending, copying and forgetting adjust the view themselves, through updater functions, so
 * that they build on whatever a poll has brought in meanwhile. The client and the time of the last
 * logged opening belong to the module and outlive the screen.
 */
import type { BufferItem, BufferView } from '@corvane/core/buffer/contract'
import { BufferUnavailable, PHONE_POLL_MS, phoneBuffer } from '@corvane/core/buffer/phoneBuffer'
import { bufferPreview, mergeBuffer } from '@corvane/core/buffer/rules'
import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { onceListed } from '../data/once'
import { tickWhileActive } from '../platform/activity'
import { copyText } from '../platform/clipboard'
import { http } from '../platform/http'
import { PERSON_WAITS_MS } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { useSessionStore } from '../session/sessionStore'

export type BufferStatus = 'idle' | 'ok' | 'offline' | 'signed-out'

const COPIED_MS = 1500
const LOG_OPENING_EVERY_MS = 600_000

const client = phoneBuffer(
  { base: APP_BASE_URL, session: getSessionContext, fetchImpl: http, limitMs: PERSON_WAITS_MS },
  'android',
)

let openingLoggedAt = 0

function logOpening(): void {
  if (Date.now() - openingLoggedAt <= LOG_OPENING_EVERY_MS) return
  // Set before the request, so a second mounting finds it at once, and a logging that fails is not
  // repeated within the ten minutes.
  openingLoggedAt = Date.now()
  void client.log('opened the buffer on the phone')
}

/**
 * A refusal with 401 or 403 asks for a sign-in; every other failure, also one without a status,
 * counts as offline.
 */
const statusOf = (failure: unknown): BufferStatus =>
  failure instanceof BufferUnavailable && [401, 403].includes(failure.status) ? 'signed-out' : 'offline'

/** The buffer as one screen sees it, read again and again while that screen is in view. */
export function useBuffer() {
  const [view, setView] = useState<BufferView>({ items: [], events: [] })
  // Tells a buffer that was read and is empty from one that has not been read yet, as both have an
  // empty view.
  const [isRead, setRead] = useState(false)
  const [status, setStatus] = useState<BufferStatus>('idle')
  const [sending, setSending] = useState(false)
  // An object and not the bare id: copying the same entry again gives a new object, which restarts
  // the timer below.
  const [copied, setCopied] = useState<{ id: string } | null>(null)
  // Before the session is restored, a request would go out as nobody.
  const isReady = useSessionStore((session) => session.status !== 'loading')
  const isFocused = useIsFocused()
  const isPolling = isFocused && isReady

  function refresh(): void {
    client.read().then(
      (answer) => {
        setView(answer)
        setRead(true)
        setStatus('ok')
      },
      (failure) => setStatus(statusOf(failure)),
    )
  }

  // Gives the effect the latest refresh without making it a dependency, so a render does not
  // restart the polling.
  const poll = useEffectEvent(refresh)
  useEffect(() => {
    if (!isPolling) return
    poll()
    return tickWhileActive(PHONE_POLL_MS, () => poll())
  }, [isPolling])

  useEffect(() => {
    if (isReady) logOpening()
  }, [isReady])

  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(null), COPIED_MS)
    return () => clearTimeout(timer)
  }, [copied])

  /** Tells whether the service took the text. */
  async function send(text: string): Promise<boolean> {
    setSending(true)
    const isIt = (one: BufferItem) => one.text.trim() === text.trim()
    const list = async () => (await client.read()).items
    // The last argument supplies the entries known before sending, from which an older one with
    // the same text can be told apart. An unread view says nothing about them, so the list is
    // fetched then.
    const item = await onceListed(
      ['buffer', text],
      () => client.send(text),
      list,
      isIt,
      () => (isRead ? view.items : list()),
    ).catch(() => null)
    if (item) setView((now) => mergeBuffer(now, { items: [item] }))
    setStatus(item ? 'ok' : 'offline')
    setSending(false)
    return item !== null
  }

  async function copy({ id, text }: BufferItem): Promise<void> {
    copyText(text).catch(() => undefined)
    setCopied({ id })
    // The mark is set before this wait, so a slow log does not delay it.
    const event = await client.log(`copied "${bufferPreview(text, 40)}" on the phone`)
    if (event) setView((now) => mergeBuffer(now, { events: [event] }))
  }

  function forget({ id }: BufferItem): void {
    // The row goes before the request is sent, and its answer is not awaited.
    setView((now) => ({ ...now, items: now.items.filter((item) => item.id !== id) }))
    void client.forget(id)
  }

  return { view, isRead, status, sending, copiedId: copied?.id, refresh, send, copy, forget }
}
