/*
 * Runs the feedback client against a fake peer that gives a fixed answer and records what was
 * sent. The tests cover the request a note becomes, the filter for a person's own notes, and which
 * refusals carry words meant for the person.
 */
import { type FakeAnswer, fakePeer } from '@corvane/core/fakePeer'
import { createFeedbackClient, FeedbackError } from './feedbackClient'

// A fixed id, which must turn up in the device header.
jest.mock('./installId', () => ({ installId: async () => 'inst_1' }))

/**
 * The base ends in two slashes on purpose: the expected address in the first test has none of them
 * doubled.
 */
function clientFor(answer: FakeAnswer) {
  const { transport, sent } = fakePeer(answer)
  return { client: createFeedbackClient({ fetch: transport, baseUrl: 'https://app.example//' }), sent }
}

// The words are trimmed before the tag goes in front. The second note shows that 'feedback' goes
// out as category 'other' and that a given path replaces the default.
test('a note carries its kind, and the build that it was written in', async () => {
  const { client, sent } = clientFor({ body: { note: { id: 'n1' } } })
  expect(await client.create('question', '  Where is it? ')).toMatchObject({ id: 'n1' })
  expect(sent[0]).toMatchObject({
    line: 'POST https://app.example/api/admin/notes',
    headers: { 'x-corvane-device': 'inst_1', 'content-type': 'application/json' },
    credentials: 'include',
    body: {
      element: null,
      request: '[question] Where is it?',
      category: 'question',
      visibility: 'private',
      attachments: [],
      page: { path: '/feedback', surface: 'mobile', platform: 'android', channel: 'prod' },
    },
  })
  await client.create('feedback', 'x', { path: '/elsewhere' })
  expect(sent[1]).toMatchObject({ body: { category: 'other', page: { path: '/elsewhere' } } })
})

// The third note has no author, which reads as an empty string and so matches no e-mail. Without
// an e-mail all three come back.
test("a person's own notes are told by their e-mail, however it is written", async () => {
  const notes = [
    { id: '1', authorEmail: 'Anna@Example.com' },
    { id: '2', authorEmail: 'boris@example.com' },
    { id: '3' },
  ]
  const { client } = clientFor({ body: { notes } })
  expect((await client.mine('anna@example.com')).map(({ id }) => id)).toEqual(['1'])
  expect(await client.mine()).toHaveLength(3)
})

// The last column tells whether the error is a FeedbackError. A 400 passes on the service's
// message only if there is one to read, and a 503 never does, so 'stack trace' stays out of the
// text.
test.each<[FakeAnswer, string, boolean]>([
  [{ status: 401 }, 'Sign in again to send feedback.', true],
  [{ status: 429 }, 'Too many requests, wait a moment and retry.', true],
  [{ status: 400, body: { message: 'Too long.' } }, 'Too long.', true],
  [{ status: 400, body: 'no' }, 'Feedback service answered 400.', false],
  [{ status: 503, body: { message: 'stack trace' } }, 'Feedback service answered 503.', false],
])('a refusal %j says "%s"', async (answer, message, forThePerson) => {
  // Turns the rejection into a value, so that its message and class can be compared together.
  const failure = await clientFor(answer)
    .client.mine()
    .catch((error) => error)
  expect([failure.message, failure instanceof FeedbackError]).toEqual([message, forThePerson])
})
