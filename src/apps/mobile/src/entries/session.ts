/** What other parts of the product may take from here. Code on the way to the first frame imports the modules. */
export { APP_BASE_URL } from '../service/origins'
export { getSessionContext } from '../service/sessionContext'
export { useSession, useSessionStore } from '../session/sessionStore'
export { AuthError, createAuthClient, socialHandoffUrl } from '../session/signInClient'
export { clearSession, loadSession, saveSession } from '../session/storedSession'
export { useSessionBootstrap } from '../session/useSessionBootstrap'
export { RequireAuth } from '../signIn/RequireAuth'
export { SignInSurface } from '../signIn/SignInSurface'
