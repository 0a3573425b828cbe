import type { SessionState } from '../session/sessionStore'

/** Talk needs an organisation, which a token brings along. */
export function talkMayStart({ mode, orgId }: Pick<SessionState, 'mode' | 'orgId'>): boolean {
  return mode === 'token' || Boolean(orgId)
}
