/*
 * Tests signing in with an e-mailed code, the limits on sending and guessing codes, signing out,
 * and who may open a workspace. Most tests share one hub and begin with an unused address, so the
 * limits of one account do not touch the next. The two that use up limits of the whole hub start
 * their own and close it in `finally`. Time is moved by hand and not waited for. The loops take
 * their lengths from the constants of `signIn`, so they follow when a limit changes.
 */
import { asCookie, startTestHub, type TestHub } from '../../testHub'
import {
  ALL_SENDS_A_MINUTE,
  CODE_LIFE_MS,
  CODE_TRIES,
  SENDS_A_MINUTE,
  TRIES_A_MINUTE,
  WRONG_CODES_MAX,
} from './signIn'

let hub: TestHub
beforeAll(async () => {
  hub = await startTestHub()
})
afterAll(() => hub.close())

/**
 * Numbers the addresses. The first test expects `new1`, so no test may call `newcomer` before it.
 */
let count = 0
/** An account that nobody used yet, with the steps of signing in. */
function newcomer(at = hub) {
  count += 1
  const email = `new${count}@corvane.example`
  const control = at.control(email)
  return {
    control,
    // Sends the address in capitals with spaces around it, while `enter` uses the plain one, so
    // each sign-in also shows that the hub takes them for the same account.
    send: () =>
      at.ask('/api/auth/email-otp/send-verification-otp', {
        body: { email: ` ${email.toUpperCase()} `, type: 'sign-in' },
      }),
    // Reads the latest code, so it has to come after `send`.
    code: async () => (await control.lastCode())!,
    enter: async (otp: string) => {
      const answer = await at.ask('/api/auth/sign-in/email-otp', { body: { email, otp } })
      return { ...answer, body: JSON.parse(answer.text) }
    },
  }
}
/**
 * 111111 is wrong unless it happens to be the code itself, and then 222222 is.
 */
const wrongFor = (code: string) => (code === '111111' ? '222222' : '111111')

describe('a code by e-mail', () => {
  test('signs in once, with a cookie that scripts and other sites never get', async () => {
    const person = newcomer()
    await person.send()
    const code = await person.code()
    const first = await person.enter(code)
    expect(first).toMatchObject({ status: 200, body: { user: { email: 'new1@corvane.example' } } })
    const cookie = first.headers['set-cookie']![0]!
    expect(cookie).toMatch(/; HttpOnly; SameSite=Strict/)
    // Only the name and value go back; what follows the first semicolon is meant for the browser.
    const session = await hub.ask('/api/auth/get-session', { headers: { cookie: cookie.split(';')[0]! } })
    expect(JSON.parse(session.text).user.email).toBe('new1@corvane.example')

    expect(await person.enter(code)).toMatchObject({ status: 400, body: { code: 'INVALID_OTP' } })
  })

  test('is accepted from one of two browsers at the same moment only', async () => {
    const person = newcomer()
    await person.send()
    const code = await person.code()
    // Either request may win, so the statuses are sorted before they are compared.
    const both = await Promise.all([person.enter(code), person.enter(code)])
    expect(both.map((one) => one.status).sort()).toEqual([200, 400])
  })

  test('runs out', async () => {
    const person = newcomer()
    await person.send()
    // Moves to the very end of the code's life, where it must already be refused.
    await person.control.advance(CODE_LIFE_MS)
    expect(await person.enter(await person.code())).toMatchObject({
      status: 400,
      body: { code: 'OTP_EXPIRED' },
    })
  })

  test('is dead after too many wrong tries, also for the right digits', async () => {
    const person = newcomer()
    await person.send()
    const code = await person.code()
    // The last of these tries still hears that the code is wrong. Only the one after it learns
    // that the code is dead, though its digits are right.
    for (let tries = 0; tries < CODE_TRIES; tries += 1) {
      expect(await person.enter(wrongFor(code))).toMatchObject({ status: 400, body: { code: 'INVALID_OTP' } })
    }
    expect(await person.enter(code)).toMatchObject({ status: 403, body: { code: 'TOO_MANY_ATTEMPTS' } })
    // A new code brings new tries, so the account itself is not locked.
    await person.send()
    expect((await person.enter(await person.code())).status).toBe(200)
  })

  test('ends when a newer one is sent', async () => {
    const person = newcomer()
    await person.send()
    const old = await person.code()
    await person.send()
    // Two random codes can be the same. The old digits are then rightly accepted, and there is
    // nothing to test.
    if (old === (await person.code())) return
    expect((await person.enter(old)).status).toBe(400)
  })

  test('is sent and tried only so often a minute', async () => {
    const person = newcomer()
    for (let sends = 0; sends < SENDS_A_MINUTE; sends += 1) expect((await person.send()).status).toBe(200)
    expect((await person.send()).status).toBe(429)
    // These answers are not looked at; they only use up the minute, so that even the right code
    // gets a 429.
    for (let tries = 0; tries < TRIES_A_MINUTE; tries += 1) await person.enter('000000')
    expect((await person.enter(await person.code())).status).toBe(429)
    await person.control.advance(60_000)
    // Needs a fresh code, as the wrong tries above may have ended the old one.
    expect((await person.send()).status).toBe(200)
    expect((await person.enter(await person.code())).status).toBe(200)
  })

  test('cannot be guessed by way of many addresses, or much time', async () => {
    // A clock and a hub of its own, because the lock at the end lasts until a restart and would
    // stop the other tests.
    let now = Date.now()
    const printed: string[] = []
    const other = await startTestHub({ now: () => now, print: (line) => printed.push(line) })
    try {
      const guess = async () => {
        const person = newcomer(other)
        await person.send()
        return (await person.enter(wrongFor(await person.code()))).status
      }
      // Stops one short of the limit: with a limit of 10 this makes 9 guesses. Each comes from a
      // new address and a code's life after the last, so neither may set the count back.
      for (let tries = 1; tries < WRONG_CODES_MAX; tries += 1) {
        expect(await guess()).toBe(400)
        now += CODE_LIFE_MS
      }
      // This person gets a code before the last guess, so the 423 below comes from the lock and
      // not from a missing code.
      const person = newcomer(other)
      await person.send()
      // The guess that reaches the limit is still answered as a plain wrong code; the lock holds
      // from the next request on.
      expect(await guess()).toBe(400)
      expect(printed.at(-1)).toContain('until the hub is started again')
      expect((await person.enter(await person.code())).status).toBe(423)
      now += 1000 * CODE_LIFE_MS
      expect((await person.send()).status).toBe(423)
    } finally {
      await other.close()
    }
  })

  test('others cannot use up what the person has who comes by the private name', async () => {
    const printed: string[] = []
    const own = await startTestHub({ privateName: 'c0ffee.localhost', print: (line) => printed.push(line) })
    try {
      const host = own.url.replace('http://127.0.0.1', 'c0ffee.localhost')
      const post = (path: string, body: object, headers = {}) =>
        own.ask(`/api/auth/${path}`, { body, headers })
      const send = async (email: string, headers = {}) =>
        (await post('email-otp/send-verification-otp', { email }, headers)).status
      const email = 'you@corvane.example'
      expect(await send(email, { host })).toBe(200)
      // The printed line ends with the six digits of the code.
      const digits = printed.at(-1)!.slice(-6)

      // Twice as many as the hub sends in a minute, each to another address, so that the limit for
      // all is met and not the one for a single address.
      const others = await Promise.all(
        Array.from({ length: 2 * ALL_SENDS_A_MINUTE }, (_, n) => send(`flood${n}@corvane.example`)),
      )
      expect(others.filter((status) => status === 200)).toHaveLength(ALL_SENDS_A_MINUTE)
      // The one more is the person's own code from before; a refused request prints nothing.
      expect(printed).toHaveLength(ALL_SENDS_A_MINUTE + 1)
      // These are the right digits, but a code asked for by the private name does not work without
      // it.
      expect((await post('sign-in/email-otp', { email, otp: digits })).status).toBe(400)
      // The flood has used up the sends of the others, yet the person still gets a new code by the
      // private name.
      expect(await send(email, { host })).toBe(200)
      expect(
        (await post('sign-in/email-otp', { email, otp: printed.at(-1)!.slice(-6) }, { host })).status,
      ).toBe(200)
    } finally {
      await own.close()
    }
  })

  test.each(['nobody@nowhere', 'a b@corvane.example', '\u001b[2J@corvane.example'])(
    'is not sent to what is no address: %j',
    async (email) => {
      // The last of these addresses holds the escape sequence that clears a terminal, which
      // matters because the hub prints lines about codes.
      const answer = await hub.ask('/api/auth/email-otp/send-verification-otp', { body: { email } })
      expect(answer.status).toBe(400)
    },
  )
})

test('signing out ends the session', async () => {
  const headers = asCookie(await hub.control('leaver@corvane.example').signIn())
  await hub.ask('/api/auth/sign-out', { headers, body: {} })
  expect((await hub.ask('/api/nodes', { headers })).status).toBe(401)
})

test('a workspace opens only to its people', async () => {
  const headers = asCookie(await hub.control('member@corvane.example').signIn())
  const stranger = asCookie(await hub.control('stranger@corvane.example').signIn())
  const [first] = JSON.parse((await hub.ask('/api/auth/organization/list', { headers })).text)
  const open = (who: Record<string, string>) =>
    hub.ask('/api/auth/organization/set-active', { headers: who, body: { organizationId: first.id } })
  expect((await open(stranger)).status).toBe(403)
  // Naming the workspace in a header for a single request must be refused too, not only making it
  // the active one.
  expect((await hub.ask('/api/nodes', { headers: { ...stranger, 'x-qv-org': first.id } })).status).toBe(403)
  expect((await open(headers)).status).toBe(200)
  // Read back with the same cookie, which shows that the session keeps the choice between
  // requests.
  const session = JSON.parse((await hub.ask('/api/auth/get-session', { headers })).text)
  expect(session.session.activeOrganizationId).toBe(first.id)
})
