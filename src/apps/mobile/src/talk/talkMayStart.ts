import { currentAppOrigin } from '../service/origins'
import type { SessionState } from '../session/sessionStore'

/** Talk needs an organisation, which a token brings along. */
export function talkMayStart({ mode, orgId }: Pick<SessionState, 'mode' | 'orgId'>): boolean {
  return mode === 'token' || Boolean(orgId)
}

/** The web app, where an organisation is created. */
export const organizationDoorUrl = (): string => `${currentAppOrigin()}/`
