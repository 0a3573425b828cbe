/*
 * Checks how a phone or a browser gets into an account and how that access ends, by asking a
 * running hub over HTTP. One hub serves the whole file, and the tests stay apart because each
 * takes an address of its own through `hub.control`. That control plays the account's side, such
 * as making a pairing link or moving the clock. `asCookie` and `asPhone` turn a credential into
 * headers, so a test can send the same request as a browser, as a phone or as nobody.
 */
import { DEVICE_TOKEN_PREFIX } from '@corvane/core/deviceToken'
import { asCookie, startTestHub, type TestHub } from '../../testHub'

let hub: TestHub
beforeAll(async () => {
  hub = await startTestHub()
})
afterAll(() => hub.close())

const asPhone = (token: string) => ({ authorization: `Bearer ${token}` })
/**
 * An empty answer, such as a 204, gets null for its body, as `JSON.parse` would throw on empty
 * text.
 */
const post = async (path: string, body: unknown, headers = {}) => {
  const answer = await hub.ask(path, { body, headers })
  return { ...answer, body: answer.text ? JSON.parse(answer.text) : null }
}

test('a phone signs in with a code that a signed-in browser approves', async () => {
  const control = hub.control('handoff@corvane.example')
  const browser = asCookie(await control.signIn())
  const { deviceCode, userCode } = (await post('/api/auth/handoff/start', { surface: 'mobile' })).body
  // Asks anew at each call, since one device code answers in turn with pending, a link and
  // expired.
  const redeem = async () => (await post('/api/auth/handoff/redeem', { deviceCode })).body
  expect(await redeem()).toEqual({ status: 'pending', pollAfterSeconds: 2 })

  const phone = asPhone(await control.token('device'))
  // A phone's token cannot approve another phone. The refusal leaves the code pending, so the
  // browser can still approve it below.
  expect((await post('/api/auth/handoff/approve', { userCode }, phone)).status).toBe(403)
  // As a person might type it: AB12-CD34 would become "ab12 cd34" and must still count as the same
  // code.
  const typed = userCode.toLowerCase().replace('-', ' ')
  expect((await post('/api/auth/handoff/approve', { userCode: typed }, browser)).status).toBe(200)

  // Redeeming again replaces the link, so a phone that lost the first answer can go on. Of the two
  // links only the newer one signs in, and only once.
  const lost = new URL((await redeem()).url)
  const ready = new URL((await redeem()).url)
  expect((await hub.ask(lost.pathname + lost.search)).status).toBe(400)
  const verified = await hub.ask(ready.pathname + ready.search)
  const session = await hub.ask('/api/auth/get-session', {
    headers: { cookie: verified.headers['set-cookie']![0]! },
  })
  expect(JSON.parse(session.text).user.email).toBe('handoff@corvane.example')
  expect((await hub.ask(ready.pathname + ready.search)).status).toBe(400)
  expect(await redeem()).toEqual({ status: 'expired' })
})

test('a pairing code gives one phone a token of the account and opens this computer', async () => {
  const control = hub.control('pair@corvane.example')
  const { code } = await control.pairLink()
  expect((await post('/api/auth/pair/peek', { code })).body.email).toBe('pair@corvane.example')
  const { status, body } = await post('/api/auth/pair/redeem', { code, name: 'Pixel' })
  expect(status).toBe(200)
  expect(body.token.startsWith(DEVICE_TOKEN_PREFIX)).toBe(true)
  const phone = asPhone(body.token)
  // Goes through the hub to the paired computer, so the token must open the machine as well as the
  // account.
  expect((await hub.ask(`/api/nodes/${body.nodeId}/proxy/healthz`, { headers: phone })).status).toBe(200)

  expect((await post('/api/auth/pair/redeem', { code })).status).toBe(404)
  expect((await post('/api/auth/pair/peek', { code })).body.error).toBe('unknown')

  // The phone learns the id of its own token from `/api/me` and may end it without a browser.
  const { device } = JSON.parse((await hub.ask('/api/me', { headers: phone })).text)
  expect(
    (await hub.ask(`/api/device-tokens/${device.id}`, { method: 'DELETE', headers: phone })).status,
  ).toBe(204)
  expect((await hub.ask('/api/me', { headers: phone })).status).toBe(401)
})

test('a pairing code runs out', async () => {
  const control = hub.control('slow@corvane.example')
  const { code } = await control.pairLink()
  // Exactly five minutes, as a code has already run out at the limit itself. Peek then answers as
  // for an unknown code, while redeem tells the two apart with a 410.
  await control.advance(5 * 60_000)
  expect((await post('/api/auth/pair/peek', { code })).status).toBe(404)
  expect((await post('/api/auth/pair/redeem', { code })).status).toBe(410)
})

// The cookie alone would sign the person in, so the 401 shows that a bad token is not passed over
// in favour of the cookie.
test('a dead token is refused even beside a live cookie', async () => {
  const headers = {
    ...asCookie(await hub.control('both@corvane.example').signIn()),
    ...asPhone('corvane_dead'),
  }
  expect((await hub.ask('/api/me', { headers })).status).toBe(401)
})

test('only a person at a browser signs other devices out, and never the one in use', async () => {
  const control = hub.control('sessions@corvane.example')
  const browser = asCookie(await control.signIn())
  const phone = asPhone(await control.token('device'))
  const list = async () => JSON.parse((await hub.ask('/api/sessions', { headers: browser })).text).sessions
  const current = (await list()).find((one: { current: boolean }) => one.current)
  const end = (id: string, headers: Record<string, string>) =>
    hub.ask(`/api/sessions/${id}`, { method: 'DELETE', headers })

  // Who asks is checked before which session is meant, so the phone gets `person_only` and not the
  // 409 that the browser gets for the same id.
  expect(JSON.parse((await end(current.id, phone)).text).error).toBe('person_only')
  expect((await end(current.id, browser)).status).toBe(409)
  expect((await hub.ask('/api/sessions/everywhere', { method: 'POST', headers: browser })).status).toBe(204)
  // The phone's token was in this list too, and ended with the other sessions; the browser's own
  // is left.
  expect(await list()).toHaveLength(1)
  expect((await hub.ask('/api/me', { headers: phone })).status).toBe(401)
})

test("the page that connects a phone never fills in a link's code, and says what it opens", async () => {
  const { userCode } = (await post('/api/auth/handoff/start', { surface: 'mobile' })).body
  const path = `/link?code=${userCode}&provider=google`
  const headers = asCookie(await hub.control('lured@corvane.example').signIn())
  const { text } = await hub.ask(path, { headers })
  expect(text).toContain('a terminal on this computer')
  // Looks at the page both signed in and signed out, since either could carry the code over from
  // the address.
  expect(text + (await hub.ask(path)).text).not.toContain(userCode)
})

test('whoever signs in to show a code to a phone comes to that code', async () => {
  const email = 'shows@corvane.example'
  const { headers } = await hub.ask('/link/phone')
  const { text } = await hub.ask(String(headers.location))
  const next = /name="next" value="(\w+)"/.exec(text)![1]!
  // Without `otp` this has a code sent, with it the person is signed in. Redirects are not
  // followed, because the cookie and the next address are read from the redirect itself.
  const fill = (fields: Record<string, string>) =>
    fetch(`${hub.url}/link`, {
      method: 'POST',
      body: new URLSearchParams({ next, email, ...fields }),
      redirect: 'manual',
    })
  await fill({})
  const signedIn = await fill({ otp: (await hub.control(email).lastCode())! })
  const cookie = signedIn.headers.get('set-cookie')!
  expect((await hub.ask(signedIn.headers.get('location')!, { headers: { cookie } })).text).toContain(
    'QR code',
  )
})

test('this computer can be reached from every workspace', async () => {
  const control = hub.control('everywhere@corvane.example')
  // `undefined` pairs outside any workspace. `pairLink` treats an unknown name the same way, so
  // these names must match workspaces that a new account has.
  for (const workspace of [undefined, 'Northlight Studio', 'Harbour Garden']) {
    const { code } = await control.pairLink({ workspace })
    const { token, nodeId } = (await post('/api/auth/pair/redeem', { code })).body
    expect((await hub.ask(`/api/nodes/${nodeId}/proxy/healthz`, { headers: asPhone(token) })).status).toBe(
      200,
    )
  }
})
