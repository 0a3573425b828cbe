/*
 * Plays a service that may take the words and still lose its answer, and checks when `sendOnce`
 * consults the list, sends again or holds back.
 */
import { Refusal } from '@corvane/core/refusal'
import { sendOnce } from './sendOnce'

const noAnswer = () => new TypeError('Network request failed')

function outbox() {
  const arrived: string[] = []
  const list = jest.fn(async () => arrived)
  const send = sendOnce(list)
  return {
    arrived,
    list,
    /** The service takes the words, or does not; its answer comes, or does not. */
    send: (words: string, { isTaken = true, failure = null as Error | null } = {}) =>
      send(
        words,
        (one) => one === words,
        async () => {
          // Taken before the failure is thrown: this is how words arrive without an answer.
          if (isTaken) arrived.push(words)
          if (failure) throw failure
          return words
        },
      ),
  }
}

test('only after a request without an answer is the list asked, and it decides', async () => {
  const { send, list, arrived } = outbox()
  await send('one')
  await expect(send('two', { isTaken: false, failure: new Refusal('no', { status: 422 }) })).rejects.toThrow(
    'no',
  )
  // The 422 is an answer, so nothing is in doubt.
  expect(list).not.toHaveBeenCalled()
  expect(await send('three', { failure: noAnswer() })).toBe('three')
  await expect(send('four', { isTaken: false, failure: noAnswer() })).rejects.toThrow('Network')
  await send('four')
  expect(arrived).toEqual(['one', 'three', 'four'])
})

test('nothing goes out again before the list could be read', async () => {
  const { send, list, arrived } = outbox()
  // The first failure hits the check after the request, the second the check before a resend. The
  // third call finds 'one' listed and sends nothing, so it arrives once.
  list.mockRejectedValueOnce(noAnswer()).mockRejectedValueOnce(noAnswer())
  for (const _ of [1, 2])
    await expect(send('one', { failure: noAnswer() })).rejects.toThrow(/may have arrived/)
  expect(await send('one')).toBe('one')
  await send('two')
  expect(arrived).toEqual(['one', 'two'])
})
