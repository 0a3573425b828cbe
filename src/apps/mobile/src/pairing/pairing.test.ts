/*
 * Runs the pairing logic against a made-up phone and service and checks the phases it reports and
 * the effects it causes, in order. Each test builds its own world with `setUp`, changes the
 * prepared answers where needed, feeds in codes and reads `world.done` and the latest phase. Since
 * the fakes answer asynchronously, `settle` has to run between a code and the check of its
 * outcome. The thread through the cases is that a token is either agreed to or revoked.
 */
import { createPairing, type PairPhase } from './pairing'
import type { PairGrant, PeekOutcome, RedeemOutcome } from './pairRequests'

const ANNA = 'anna@example.com'
const BORIS = 'boris@example.com'

/**
 * Unchanged, the grant names the same account as `offer`, so agreeing to the offer leads to no
 * second question.
 */
const grant = (more: Partial<PairGrant> = {}): PairGrant => ({
  token: 'corvane_new',
  nodeId: 'laptop',
  orgId: null,
  email: ANNA,
  from: 'Laptop',
  ...more,
})
const offer = { email: ANNA, from: 'Laptop' }
/**
 * `setImmediate` fires after the waiting promise callbacks, so a chain of already resolved answers
 * has run to its end by then.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve))

/** One phone, its service and what was done, in order. */
function setUp({ email }: { email?: string | null } = {}) {
  // The fakes read these fields at each call, so a test can still change them after `setUp`.
  const world = {
    peek: { kind: 'ok', offer } as PeekOutcome,
    redeem: { kind: 'ok', grant: grant() } as RedeemOutcome,
    /** Answers of `redeem` wait here when it is a list. */
    held: null as (() => void)[] | null,
    storeRefuses: false,
    now: 0,
    done: [] as string[],
    phases: [] as PairPhase[],
  }
  // Leaving `email` out means signed out, while null means signed in without a known e-mail.
  let session = {
    status: email === undefined ? ('signedOut' as const) : ('signedIn' as const),
    email: email ?? null,
  }
  const pairing = createPairing(
    {
      peek: async () => world.peek,
      redeem: async (code) => {
        world.done.push(`redeem ${code}`)
        // The answer is picked before the wait, so a held request keeps the answer that was set
        // when it began.
        const answer = world.redeem
        if (world.held) await new Promise<void>((resolve) => world.held!.push(resolve))
        return answer
      },
      revoke: (old) => void world.done.push(`revoke ${old}`),
      session: () => session,
      signOut: async () => {
        world.done.push('sign out')
        session = { status: 'signedOut', email: null }
      },
      signIn: async ({ token: next }) => {
        // It throws before the step is noted, so a refused sign-in leaves no trace in `done`.
        if (world.storeRefuses) throw new Error('locked')
        world.done.push(`sign in ${next}`)
      },
      welcome: async (nodeId) => void world.done.push(`open ${nodeId}`),
      openLink: (url) => void world.done.push(`browse ${url}`),
      now: () => world.now,
    },
    (phase) => world.phases.push(phase),
  )
  return { world, pairing, phase: () => world.phases.at(-1) }
}

test('a scanned code signs in once the person has agreed to the account', async () => {
  const { world, pairing, phase } = setUp()
  expect(pairing.take({ kind: 'pair', code: 'A' })).toBe(true)
  await settle()
  // The empty list matters here: the question comes before the code is used.
  expect([phase(), world.done]).toEqual([{ kind: 'ask', code: 'A', offer }, []])
  // A double tap uses the code once.
  await Promise.all([pairing.agreeToOffer('A', offer), pairing.agreeToOffer('A', offer)])
  expect(world.done).toEqual(['redeem A', 'sign in corvane_new', 'open laptop'])
  expect(phase()).toEqual({ kind: 'done', email: ANNA })
})

// Another or an unknown account is signed out before the new one comes in. The third row differs
// from the offer only by a space and a capital, so it counts as the same account and no sign-out
// happens.
test.each<[string, Parameters<typeof setUp>[0], string[]]>([
  ['another account', { email: BORIS }, ['sign out', 'sign in corvane_new']],
  ['a session without an e-mail', { email: null }, ['sign out', 'sign in corvane_new']],
  ['the same account', { email: ' Anna@example.com' }, ['sign in corvane_new']],
])('over %s', async (_, session, steps) => {
  const { world, pairing } = setUp(session)
  pairing.openCode('A')
  await settle()
  await pairing.agreeToOffer('A', offer)
  expect(world.done).toEqual(['redeem A', ...steps, 'open laptop'])
})

// The consent was for the first account and the grant names the second, so the token is held back
// without signing in, and declining revokes it.
test('a code that gives another account than it offered asks again', async () => {
  const { world, pairing, phase } = setUp()
  world.redeem = { kind: 'ok', grant: grant({ email: BORIS }) }
  pairing.openCode('A')
  await settle()
  await pairing.agreeToOffer('A', offer)
  expect([phase()?.kind, world.done]).toEqual(['confirm', ['redeem A']])
  pairing.decline()
  expect(world.done).toEqual(['redeem A', 'revoke corvane_new'])
  expect(phase()).toEqual({ kind: 'declined', keeps: null })
})

// Without an offer the account becomes known only from the grant. Both ways therefore end in
// `confirm` before anything is signed in.
test('an unknown offer: a scanned code is used at once, a linked one when the person goes on', async () => {
  for (const byLink of [false, true]) {
    const { world, pairing, phase } = setUp()
    world.peek = { kind: 'unavailable' }
    if (byLink) pairing.openCode('A')
    else pairing.take({ kind: 'pair', code: 'A' })
    await settle()
    if (byLink) {
      expect([phase(), world.done]).toEqual([{ kind: 'offer', code: 'A' }, []])
      pairing.goOn('A')
      await settle()
    }
    expect(phase()).toEqual({ kind: 'confirm', grant: grant() })
    // A double tap here signs in once too.
    await Promise.all([pairing.agreeToGrant(grant()), pairing.agreeToGrant(grant())])
    expect(world.done).toEqual(['redeem A', 'sign in corvane_new', 'open laptop'])
  }
})

describe('no token is left that nobody accepted', () => {
  // The answer for A is held until B has taken over. When it arrives, its token is revoked and the
  // question about B stays on the screen.
  test('when a second link arrives while the first code is being used', async () => {
    const { world, pairing, phase } = setUp()
    world.held = []
    pairing.openCode('A')
    await settle()
    const agreeing = pairing.agreeToOffer('A', offer)
    await settle()
    pairing.openCode('B')
    await settle()
    world.held[0]!()
    await agreeing
    expect(world.done).toEqual(['redeem A', 'revoke corvane_new'])
    expect(phase()).toEqual({ kind: 'ask', code: 'B', offer })
  })

  // In the first half the token is already there, and `close` revokes it at once, without waiting.
  // In the second half the request is still under way, so the revocation has to follow when the
  // answer comes.
  test('when the screen closes, before the answer or after it', async () => {
    const { world, pairing } = setUp()
    world.peek = { kind: 'unavailable' }
    pairing.take({ kind: 'pair', code: 'A' })
    await settle()
    pairing.close()
    expect(world.done).toEqual(['redeem A', 'revoke corvane_new'])

    const late = setUp()
    late.world.held = []
    late.pairing.openCode('A')
    await settle()
    const agreeing = late.pairing.agreeToOffer('A', offer)
    late.pairing.close()
    await settle()
    late.world.held[0]!()
    await agreeing
    expect(late.world.done).toEqual(['redeem A', 'revoke corvane_new'])
  })

  // The account is the same, so no sign-out comes first; the token that could not be stored is
  // revoked, and the person sees the words for `offline`.
  test('when the new session cannot be stored', async () => {
    const { world, pairing, phase } = setUp({ email: ANNA })
    world.storeRefuses = true
    pairing.openCode('A')
    await settle()
    await pairing.agreeToOffer('A', offer)
    expect(world.done).toEqual(['redeem A', 'revoke corvane_new'])
    expect(phase()).toEqual({ kind: 'failed', text: 'pair.offline' })
  })
})

describe('the camera still looks at a code that came to nothing', () => {
  const scan = (pairing: ReturnType<typeof createPairing>, code: string) =>
    pairing.take({ kind: 'pair', code })

  // Gives back a pairing that has just failed on A at time 0 and refuses A when the camera reports
  // it again.
  async function refused() {
    const made = setUp()
    made.world.peek = { kind: 'gone' }
    scan(made.pairing, 'A')
    await settle()
    expect(made.phase()).toEqual({ kind: 'failed', text: 'pair.gone' })
    expect(scan(made.pairing, 'A')).toBe(false)
    return made
  }

  // The looks at 0 and 4999 are refused and do not start the wait anew, otherwise the one at 5000
  // would fail too.
  test('it counts again after 5 seconds', async () => {
    const { world, pairing } = await refused()
    world.now = 4999
    expect(scan(pairing, 'A')).toBe(false)
    world.now = 5000
    expect(scan(pairing, 'A')).toBe(true)
  })

  // Only the latest code is held back, so reading B frees A although no time has passed.
  test('it counts again after another one was read', async () => {
    const { pairing } = await refused()
    expect(scan(pairing, 'B')).toBe(true)
    await settle()
    expect(scan(pairing, 'A')).toBe(true)
  })

  test('it counts again when the person asks for it', async () => {
    const { pairing } = await refused()
    pairing.scanAgain()
    expect(scan(pairing, 'A')).toBe(true)
  })

  // A refusal by the person holds the code back just as a failure does, and `keeps` names the
  // account that stays signed in.
  test('one that was declined is not offered again by itself', async () => {
    const { pairing, phase } = setUp({ email: BORIS })
    scan(pairing, 'A')
    await settle()
    pairing.decline()
    expect(phase()).toEqual({ kind: 'declined', keeps: BORIS })
    expect(scan(pairing, 'A')).toBe(false)
  })

  // The second argument marks the text as typed, which skips the wait, and `openCode` skips it
  // too. The loop shows that this works again after each further failure.
  test('who pastes or opens its link again means it', async () => {
    const { pairing, phase } = await refused()
    expect(pairing.take({ kind: 'pair', code: 'A' }, true)).toBe(true)
    await settle()
    for (let times = 0; times < 2; times++) {
      pairing.openCode('A')
      expect(phase()?.kind).toBe('looking')
      await settle()
      expect(phase()?.kind).toBe('failed')
    }
  })
})

// No grant came in these cases, so there is nothing to revoke and only the words differ.
test.each<[RedeemOutcome['kind'], string]>([
  ['expired', 'pair.expired'],
  ['used', 'pair.used'],
  ['offline', 'pair.offline'],
])('a code that is %s says so', async (kind, text) => {
  const { world, pairing, phase } = setUp()
  world.redeem = { kind } as RedeemOutcome
  pairing.openCode('A')
  await settle()
  await pairing.agreeToOffer('A', offer)
  expect(phase()).toEqual({ kind: 'failed', text })
})

// The second call comes while the first is still being looked up, so it must not start another
// look; after a failure the same link would count again.
test('the same link counts once', async () => {
  const { world, pairing } = setUp()
  pairing.openCode('A')
  pairing.openCode('A')
  await settle()
  expect(world.phases.map(({ kind }) => kind)).toEqual(['looking', 'ask'])
})

// Nothing is awaited here: the phase and the opening of the browser both follow within `take`
// itself, and no code is used.
test('the link of a machine that wants in opens in the browser', () => {
  const { world, pairing, phase } = setUp()
  const claim = { kind: 'claim', url: 'https://app.example/claim/abcd' } as const
  expect(pairing.take(claim)).toBe(true)
  expect([phase(), world.done]).toEqual([claim, [`browse ${claim.url}`]])
})
