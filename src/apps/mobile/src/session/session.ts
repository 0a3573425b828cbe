/** What other parts of the product may take from here. Code on the way to the first frame imports the modules. */
export { APP_BASE_URL } from './origins'
export { RequireAuth } from './RequireAuth'
export { SignInSurface } from './SignInSurface'
export { getSessionContext } from './sessionContext'
export { useSession, useSessionStore } from './sessionStore'
export { AuthError, createAuthClient, socialHandoffUrl } from './signInClient'
export { clearSession, loadSession, saveSession } from './storedSession'
export { useSessionBootstrap } from './useSessionBootstrap'
