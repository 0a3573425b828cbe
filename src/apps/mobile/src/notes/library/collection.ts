import { type CloudNote, pageNotes } from '@corvane/core/capture/notes'
import type { CaptureItem } from '@corvane/core/capture/queue'
import {
  pageSavedLinks,
  retrySavedLink,
  type SavedLink,
  type SavedLinkFile,
  updateSavedLink,
} from '@corvane/core/capture/savedLinks'
import { createStore } from 'zustand'
import { captureConfig } from '../../capture/captureConfig'
import { captureQueue, flushCapture } from '../../capture/captureQueue'
import type { Translate } from '../../languages/useT'
import { PERSON_WAITS_MS, withDeadline } from '../../service/deadline'
import { mayHaveArrived, sayFailure } from '../../service/failure'
import { captureOwner } from '../../session/captureOwner'
import { exportMedia } from '../media/exportMedia'

interface CollectionState {
  links: SavedLink[]
  notes: CloudNote[]
  pending: CaptureItem[]
  error: string
  loading: boolean
  /** The lists have been read: an empty one means that there is nothing. */
  isRead: boolean
  busy: boolean
  /** Of a running download, from 0 to 1. */
  progress: number | null
}

export type Collection = ReturnType<typeof openCollection>

/** One owner's Library under one session token, and what the person can do to it. */
export function openCollection(owner: string, firstWords: Translate) {
  const config = captureConfig(owner)
  const store = createStore<CollectionState>(() => ({
    links: [],
    notes: [],
    pending: [],
    error: '',
    loading: true,
    isRead: false,
    busy: false,
    progress: null,
  }))
  const set = store.setState
  let t = firstWords
  let isWatched = false
  let running: AbortController | null = null

  async function allPages<Page extends { nextCursor?: string | null }>(
    ask: (cursor: string | null) => Promise<Page>,
  ): Promise<Page[]> {
    const pages: Page[] = []
    let cursor: string | null = null
    do {
      // The buttons wait for the refresh after an action.
      const page: Page = await withDeadline(() => ask(cursor), PERSON_WAITS_MS)
      pages.push(page)
      cursor = page.nextCursor ?? null
    } while (cursor && captureOwner() === owner)
    return pages
  }

  /** One at a time: a refresh that is asked for while another runs is dropped. */
  async function refresh(): Promise<void> {
    if (running || !isWatched) return
    const mine = new AbortController()
    const { signal } = mine
    const isWanted = () => !signal.aborted && captureOwner() === owner
    running = mine
    set({ loading: true })
    // What waits on the device matters most when the service is away, so it does not wait for the lists.
    void showPending()
    try {
      const links = await allPages((cursor) => pageSavedLinks(cursor, config, signal))
      const notes = await allPages((cursor) => pageNotes(cursor, config, signal))
      if (!isWanted()) return
      set({
        links: links.flatMap((page) => page.links),
        notes: notes.flatMap((page) => page.notes),
        isRead: true,
      })
      const pending = await captureQueue.list(owner)
      if (isWanted()) set({ pending, error: '' })
    } catch (failure) {
      if (!isWanted()) return
      console.warn('[library] refresh failed', failure)
      set({ error: t('library.refreshFailed') })
    } finally {
      // Also ends a page that was given up.
      mine.abort()
      if (running === mine) {
        running = null
        set({ loading: false })
      }
    }
  }

  /** A queue that cannot be read is reported by the refresh. */
  const showPending = () =>
    captureQueue.list(owner).then(
      (pending) => set({ pending }),
      () => undefined,
    )

  const linkOf = (id: string) => store.getState().links.find((link) => link.id === id)

  /** `isDone` looks at the lists, which are read again when no answer came: the service may have done it. */
  async function act(action: () => Promise<unknown>, isDone = () => false): Promise<void> {
    set({ busy: true })
    try {
      await action().finally(showPending)
      await refresh()
    } catch (failure) {
      const error = sayFailure(failure, t, 'library.saveFailed', 'library')
      if (mayHaveArrived(failure)) await refresh()
      if (!isDone()) set({ error })
    } finally {
      set({ busy: false, progress: null })
    }
  }

  return {
    store,
    refresh,
    /** Refreshes now and then again and again, until the returned function is called. */
    watch(everyMs: number, words: Translate): () => void {
      t = words
      isWatched = true
      void refresh()
      const timer = setInterval(refresh, everyMs)
      return () => {
        clearInterval(timer)
        isWatched = false
        running?.abort()
        running = null
      }
    },
    sendPending: () => act(() => flushCapture(owner)),
    dropPending: (id: string) => act(() => captureQueue.acknowledge(owner, id)),
    annotate: (id: string, tags: string[], note: string) =>
      act(
        () => updateSavedLink(id, tags, note, config),
        () => linkOf(id)?.note === note && linkOf(id)?.tags.join() === tags.join(),
      ),
    fetchAgain(id: string) {
      const before = linkOf(id)?.status
      return act(
        () => retrySavedLink(id, config),
        () => linkOf(id)?.status !== before,
      )
    },
    download: (id: string, file: SavedLinkFile) =>
      act(async () => {
        set({ progress: 0 })
        await exportMedia(owner, id, file, (progress) => set({ progress }))
        set({ progress: null })
      }),
  }
}
