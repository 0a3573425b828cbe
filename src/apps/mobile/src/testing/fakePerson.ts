import { type SessionState, useSessionStore } from '../session/sessionStore'

/** Somebody is signed in from here on, without a request. Another `email` makes it another person. */
export function signInAs(person: Partial<SessionState> = {}): void {
  useSessionStore.setState({
    status: 'signedIn',
    mode: 'cookie',
    token: null,
    orgId: null,
    email: 'anna@example.com',
    ...person,
  })
}

export const signOutNow = (): void => signInAs({ status: 'signedOut', mode: null, email: null })
