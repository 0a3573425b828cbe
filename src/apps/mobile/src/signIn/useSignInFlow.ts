import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { TextInput } from 'react-native'
import { copyText } from '../platform/clipboard'
import { openOutside } from '../platform/links'
import { mayHaveArrived } from '../service/failure'
import { LEGAL_URL } from '../service/origins'
import { endCookieSession } from '../session/leftCookie'
import { useSessionStore } from '../session/sessionStore'
import {
  AuthError,
  cookieSession,
  createAuthClient,
  enterOrganization,
  SOCIAL_AUTH_ORIGIN,
  SOCIAL_PROVIDERS,
  type SocialProvider,
  socialHandoffUrl,
} from '../session/signInClient'
import type { StoredSession } from '../session/storedSession'
import { canSubmit, codeDigits, EMPTY_FORM, type SignInForm, type Way, wordsFor } from './signInForm'
import { watchHandoff } from './watchHandoff'

/** The form at the start of a way of signing in, without what was begun in another. */
const FRESH = { handoff: null, sentTo: null, code: '', problem: null } as const

const makeRoomFor = (email: string | null) => useSessionStore.getState().makeRoomFor(email)

/** Ends the cookie of a sign-in that was left before a workspace was chosen, unless the app's session uses it too. */
async function dropUnusedCookie(appBaseUrl: string): Promise<void> {
  if (useSessionStore.getState().mode !== 'cookie') await endCookieSession(createAuthClient({ appBaseUrl }))
}

/** The form of the sign-in surface and what its controls do. `onDone` is called once somebody is signed in. */
export function useSignInFlow(appBaseUrl: string, onDone: () => void) {
  const [form, setForm] = useState(EMPTY_FORM)
  const client = createAuthClient({ appBaseUrl })
  const atWork = useRef(false)
  const isShown = useRef(true)
  /** A cookie is set, and the person has still to choose a workspace. */
  const isChoosing = useRef(false)
  const codeInput = useRef<TextInput>(null)
  /** The last code that got no answer. The service may have taken it all the same, and takes none twice. */
  const unanswered = useRef<string | null>(null)
  /** The last address whose code was asked for without an answer: the code may be on its way. */
  const asked = useRef<string | null>(null)
  const update = (change: Partial<SignInForm>) => setForm((old) => ({ ...old, ...change }))

  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
      if (isChoosing.current) void dropUnusedCookie(appBaseUrl)
    }
  }, [appBaseUrl])

  useEffect(() => {
    let dropped = false
    createAuthClient({ appBaseUrl })
      .providers()
      .then(({ social }) => {
        const providers = SOCIAL_PROVIDERS.filter((name) => social.includes(name))
        if (!dropped) setForm((old) => ({ ...old, providers }))
      })
    return () => {
      dropped = true
    }
  }, [appBaseUrl])

  /** Everything that calls the service: one at a time, with its failure in the form's own words. */
  async function step(run: () => Promise<void>): Promise<void> {
    if (atWork.current) return
    atWork.current = true
    update({ busy: true, problem: null })
    const problem = await run().then(() => null, wordsFor)
    atWork.current = false
    update(problem ? { busy: false, problem } : { busy: false })
  }

  async function enter(session: StoredSession): Promise<void> {
    const wasChoosing = isChoosing.current
    isChoosing.current = false
    await useSessionStore
      .getState()
      .signIn(session)
      .catch((failure) => {
        isChoosing.current = wasChoosing
        throw failure
      })
    // If the person has left this screen meanwhile, they stay where they are now.
    if (isShown.current) onDone()
  }

  const loadSpaces = async () => update({ spaces: await client.organizations(true) })

  async function finish(session: StoredSession): Promise<void> {
    const needsChoice = session.mode === 'cookie' && form.team
    const isSignedIn = useSessionStore.getState().status === 'signedIn'
    // Whoever has left this screen can choose nothing here, and may have signed in another way since, as by a QR code.
    if (!isShown.current && (needsChoice || isSignedIn)) return dropUnusedCookie(appBaseUrl)
    if (!needsChoice) return enter(session)
    isChoosing.current = true
    update({ pending: session, spaces: null })
    await loadSpaces()
  }

  async function enterWithCode(email: string, code: string): Promise<void> {
    await makeRoomFor(email)
    const session = await client.signInCode(email, code).catch((failure) => {
      const isUsedUp = unanswered.current === code
      if (mayHaveArrived(failure)) unanswered.current = code
      if (!(failure instanceof AuthError) || failure.kind !== 'bad-code') throw failure
      if (isUsedUp) throw new AuthError(failure.message, { kind: 'code-expired' })
      // The person will want to correct the code.
      codeInput.current?.focus()
      throw failure
    })
    return finish(session)
  }

  async function sendCode(address: string): Promise<void> {
    await client.sendSignInCode(address).catch((failure) => {
      const isOnItsWay = asked.current === address
      if (mayHaveArrived(failure)) asked.current = address
      // No other code is sent so soon after the first.
      if (!isOnItsWay || !(failure instanceof AuthError) || failure.kind !== 'rate-limited') throw failure
    })
    update({ sentTo: address })
  }

  const { handoff } = form
  const endHandoff = useEffectEvent((session: StoredSession | null) => {
    if (!session) return update({ handoff: null, problem: (copy) => copy.expired })
    update({ handoff: null })
    void step(() => finish(session))
  })
  useEffect(() => {
    if (!handoff) return
    return watchHandoff(createAuthClient({ appBaseUrl }), handoff, {
      beforeCookie: () => makeRoomFor(null),
      onSignedIn: (session) => endHandoff(cookieSession(session)),
      onExpired: () => endHandoff(null),
    })
  }, [handoff, appBaseUrl])

  const submit = () => {
    if (!canSubmit(form)) return
    const { way, sentTo, code, email, token, org } = form
    void step(async () => {
      if (way === 'code') return update({ handoff: await client.startHandoff() })
      if (way === 'token') return finish(await client.signInApiToken(token.trim(), org.trim() || null))
      if (sentTo !== null) return enterWithCode(sentTo, code)
      return sendCode(email.trim())
    })
  }

  const whenIdle = (change: Partial<SignInForm>) => {
    if (!atWork.current) update(change)
  }

  return {
    form,
    codeInput,
    submit,
    setTeam: (team: boolean) => whenIdle({ team }),
    setEmail: (email: string) => update({ email }),
    setCode: (text: string) => update({ code: codeDigits(text) }),
    setToken: (token: string) => update({ token }),
    setOrg: (org: string) => update({ org }),
    changeEmail: () => whenIdle({ sentTo: null, code: '', problem: null }),
    chooseWay: (way: Way) => whenIdle({ ...FRESH, way }),
    toggleExtras: () => whenIdle({ ...FRESH, way: 'email', extras: form.way === 'email' && !form.extras }),

    /** The provider's sign-in happens on the product's web page, which then hands over to this phone. */
    continueWith: (provider: SocialProvider) =>
      void step(async () => {
        const start = client.startHandoff()
        const origin = appBaseUrl || SOCIAL_AUTH_ORIGIN
        const page = start.then(({ userCode }) => {
          if (!isShown.current) throw new Error('the sign-in was left')
          return socialHandoffUrl(userCode, provider, origin)
        })
        await openOutside(page)
        update({ handoff: await start, way: 'code' })
      }),
    continueWithApple: (identityToken: string, nonce: string) =>
      void step(async () => {
        await makeRoomFor(null)
        await finish(await client.signInApple(identityToken, nonce))
      }),
    sayProblem: (problem: SignInForm['problem']) => update({ problem }),

    copyCode: (userCode: string): Promise<boolean> =>
      copyText(userCode).then(
        () => true,
        () => {
          update({ problem: wordsFor(null) })
          return false
        },
      ),
    openLegal: () => {
      openOutside(LEGAL_URL).catch(() => update({ problem: wordsFor(null) }))
    },

    /** The choice of the workspace, after a sign-in for a team. */
    chooser: {
      choose: (id: string) =>
        void step(async () => {
          await enterOrganization(client, id)
          // Leaving the screen meanwhile has ended the cookie.
          if (form.pending && isShown.current) await enter({ ...form.pending, orgId: id })
        }),
      refresh: () => void step(loadSpaces),
      goPersonal: () =>
        void step(async () => {
          if (form.pending) await enter(form.pending)
        }),
      goBack: () =>
        void step(async () => {
          const { mode, signOut } = useSessionStore.getState()
          // A cookie session of the app uses the same cookie, so it has to end too.
          await (mode === 'cookie' ? signOut() : endCookieSession(client))
          isChoosing.current = false
          update({ pending: null, spaces: null, sentTo: null, code: '' })
        }),
    },
  }
}
