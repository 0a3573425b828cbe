/*
 * Checks how a thread feed opens, reopens and stops its stream, without a real stream or real
 * waiting. A fake `watch` records each opening, and the tests play the server by calling the
 * recorded handlers and moving the clock by hand.
 */
import { openThreadFeed, THREAD_STREAM_RETRY_MS } from './threadFeed'
import type { ThreadPage } from './threads'
import type { ThreadWatchHandlers } from './threadWatch'

const page = (next: number): ThreadPage => ({ items: [], next, live: false, busy: false })

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

/**
 * The cursor follows the last page that was let through, or is 0 before the first, so a reopened
 * watch shows where the feed resumes.
 */
function open(holds = () => false) {
  const watches: { cursor: number; handlers: ThreadWatchHandlers; close: jest.Mock }[] = []
  const seen: number[] = []
  const feed = openThreadFeed({
    watch(cursor, handlers) {
      const close = jest.fn()
      watches.push({ cursor, handlers, close })
      return close
    },
    cursor: () => seen.at(-1) ?? 0,
    onPage: (got) => seen.push(got.next),
    holds,
  })
  return { feed, watches, seen }
}

test('a broken stream is opened again from where the reader is then', () => {
  const { feed, watches, seen } = open()
  watches[0]?.handlers.onPage(page(4))
  expect(feed.streaming()).toBe(true)
  watches[0]?.handlers.onDown('broken')
  expect(feed.streaming()).toBe(false)
  // One millisecond short of the delay nothing may have been opened yet.
  jest.advanceTimersByTime(THREAD_STREAM_RETRY_MS - 1)
  expect(watches).toHaveLength(1)
  jest.advanceTimersByTime(1)
  expect(watches.map((watch) => watch.cursor)).toEqual([0, 4])
  expect(seen).toEqual([4])
})

test('a missing stream is given up', () => {
  const { watches } = open()
  watches[0]?.handlers.onDown('missing')
  // Would fire a retry if one had been planned.
  jest.runAllTimers()
  expect(watches).toHaveLength(1)
})

test('pages that the reader does not want are dropped, and the stream still counts as running', () => {
  const { feed, watches, seen } = open(() => true)
  watches[0]?.handlers.onPage(page(4))
  expect(seen).toEqual([])
  expect(feed.streaming()).toBe(true)
})

test('a stopped feed closes its stream and never opens another', () => {
  const running = open()
  running.feed.stop()
  // A page can still arrive after the stop, and it must not reach the reader.
  running.watches[0]?.handlers.onPage(page(4))
  expect(running.watches[0]?.close).toHaveBeenCalled()
  expect(running.seen).toEqual([])

  const waiting = open()
  waiting.watches[0]?.handlers.onDown('broken')
  // Stopped between two streams, when the planned retry is what has to be called off.
  waiting.feed.stop()
  jest.runAllTimers()
  expect(waiting.watches).toHaveLength(1)
})
