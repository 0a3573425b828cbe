/*
 * Checks over HTTP who may answer an ask, how often, and until when, against one hub that the
 * tests share. Each test takes an account under its own name, so what it answers, adds or lets
 * expire does not disturb the others. The account helper signs in and hands back a list and an
 * answer function that use that account's cookie, unless a test passes other headers to speak as a
 * teammate or with a token.
 */
import { asCookie, startTestHub, type TestHub } from '../testHub'
import type { Ask } from './asks'

let hub: TestHub
beforeAll(async () => {
  hub = await startTestHub()
})
afterAll(() => hub.close())

type ListedAsk = Ask & { humanLoop?: { payloadDigest: string; state: string } }

async function account(name: string) {
  const control = hub.control(`${name}@corvane.example`)
  const headers = asCookie(await control.signIn())
  return {
    control,
    list: async (others = headers): Promise<ListedAsk[]> =>
      JSON.parse((await hub.ask('/api/ask?status=open', { headers: others })).text).asks,
    // Gives the status code alone, since the tests tell the refusals apart by it.
    answer: async ({ id }: Ask, body: object, others: Record<string, string> = headers) =>
      (await hub.ask(`/api/ask/${id}/answer`, { headers: others, body })).status,
  }
}

test('a question from this computer is answered once, with one of its options', async () => {
  const { control, list, answer } = await account('asked')
  const [ask] = await list()
  expect(ask!.origin!.host).toBe((await control.machines())[0]!.name)
  // The refused choice must leave the ask open, or the valid answer after it would get 409.
  expect(await answer(ask!, { approved: true, choice: 'Something else' })).toBe(400)
  expect(await answer(ask!, { approved: true, choice: ask!.options[0] })).toBe(204)
  expect(await list()).not.toContainEqual(ask)
  expect(await answer(ask!, { approved: false })).toBe(409)
})

test('an action is approved only as it was shown, and in time', async () => {
  const { control, list, answer } = await account('guarded')
  const action = (await list())[1]!
  expect(action.humanLoop).toEqual({
    payloadDigest: expect.stringMatching(/^sha256:[0-9a-f]{64}$/),
    state: 'pending',
  })
  const approval = { approved: true, expectedDigest: action.humanLoop!.payloadDigest }
  expect(await answer(action, { approved: true })).toBe(428)
  const { subject, body, origin } = action
  // The same subject, body and origin still make another ask: its new id goes into the digest, so
  // the approval made for the first does not fit.
  const other = await control.ask({ subject, body, origin })
  expect(await answer(other, approval)).toBe(428)
  expect(await answer(action, approval)).toBe(204)

  // Brings the second ask to the end of its ten minutes, while the sample action has a day.
  await control.advance(10 * 60_000)
  const late = (await list()).find(({ id }) => id === other.id)!
  expect(late.humanLoop!.state).toBe('expired')
  expect(await answer(late, { approved: true, expectedDigest: late.humanLoop!.payloadDigest })).toBe(409)
  // Lateness blocks only an approval; a refusal is still taken.
  expect(await answer(late, { approved: false })).toBe(204)
})

test('the example action can still be approved after a long look around', async () => {
  const { control, list, answer } = await account('slow')
  // Makes sure that the samples exist before the clock moves, so that the hour counts towards
  // their age.
  await list()
  await control.advance(60 * 60_000)
  const action = (await list())[1]!
  expect(await answer(action, { approved: true, expectedDigest: action.humanLoop!.payloadDigest })).toBe(204)
})

test('only the person is asked, and answers', async () => {
  const { control, list, answer } = await account('person')
  const ask = await control.ask({ subject: 'Ready?' })
  const bearer = async (kind: 'api' | 'device') => ({ authorization: `Bearer ${await control.token(kind)}` })
  const [, mate] = await control.people()
  expect(await list(asCookie(await control.signIn({ email: mate!.email })))).toEqual([])
  expect(await answer(ask, { approved: true }, await bearer('api'))).toBe(403)
  await control.closeAsk(ask.id)
  // 409 and not 403: a device token passes the check on the credential and fails only because the
  // ask is closed.
  expect(await answer(ask, { approved: true }, await bearer('device'))).toBe(409)
})
