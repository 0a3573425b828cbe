/*
 * Drives `keepSocket` with fake timers and a fake dialler. Each dial adds its handlers to the
 * shared `dialled`, so a test plays the network by calling them and counts the dials by the length
 * of the list.
 */
import { keepSocket } from './keptSocket'
import type { SocketHandlers } from './socket'

const dialled: (SocketHandlers & { close: jest.Mock })[] = []
const dial = (handlers: SocketHandlers) => {
  const close = jest.fn()
  dialled.push({ ...handlers, close })
  return { send: jest.fn(), close }
}
/**
 * The pause grows with the count, 1000 and then 2000, so its length shows how many closes were
 * counted.
 */
const pauseMs = (closes: number) => closes * 1000

beforeEach(() => {
  jest.useFakeTimers()
  dialled.length = 0
})
afterEach(() => jest.useRealTimers())

test('dials again after the pause, which starts anew once a socket has opened', () => {
  keepSocket(dial, pauseMs, {})
  for (const waitMs of [1000, 2000]) {
    const before = dialled.length
    dialled.at(-1)?.onClose?.(1006, '')
    jest.advanceTimersByTime(waitMs - 1)
    expect(dialled).toHaveLength(before)
    jest.advanceTimersByTime(1)
    expect(dialled).toHaveLength(before + 1)
  }
  dialled[2]?.onOpen?.()
  // The third socket has opened, so this close counts as the first again: the wait is 1000, not
  // 3000.
  dialled[2]?.onClose?.(1001, '')
  jest.advanceTimersByTime(1000)
  expect(dialled).toHaveLength(4)
})

test('takes no notice of a socket that it has left', () => {
  const onText = jest.fn()
  const stop = keepSocket(dial, pauseMs, { onText })
  dialled[0]?.onClose?.(1006, '')
  jest.advanceTimersByTime(1000)
  dialled[0]?.onText?.('old')
  // A repeated close of the old socket must not plan another dial.
  dialled[0]?.onClose?.(1006, '')
  dialled[1]?.onText?.('new')
  expect(onText.mock.calls).toEqual([['new']])

  stop()
  expect(dialled[1]?.close).toHaveBeenCalledWith(1000, 'bye')
  dialled[1]?.onText?.('late')
  dialled[1]?.onClose?.(1000, 'bye')
  jest.runAllTimers()
  expect(onText).toHaveBeenCalledTimes(1)
  expect(dialled).toHaveLength(2)
})

test('dials no more when it is stopped during a pause', () => {
  const stop = keepSocket(dial, pauseMs, {})
  dialled[0]?.onClose?.(1006, '')
  stop()
  // Would fire the pending redial if `stop` had not cleared its timer.
  jest.runAllTimers()
  expect(dialled).toHaveLength(1)
})
