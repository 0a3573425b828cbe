import { type Href, Redirect } from 'expo-router'
import { type ReactNode, useEffect } from 'react'
import { useSessionStore } from '../session/sessionStore'
import { leadToSignIn } from './ledHere'
import { StartupScreen } from './startup/StartupScreen'

interface RequireAuthProps {
  children: ReactNode
  /** Shown until the session is restored. */
  fallback?: ReactNode
  redirectTo?: Href
  enabled?: boolean
}

const STARTUP = <StartupScreen />

/** Draws its children for a signed-in person, and leads anybody else to the sign-in. */
export function RequireAuth({
  children,
  fallback = STARTUP,
  redirectTo = '/sign-in',
  enabled = true,
}: RequireAuthProps) {
  const status = useSessionStore((state) => state.status)
  if (!enabled || status === 'signedIn') return children
  return status === 'loading' ? fallback : <Lead href={redirectTo} />
}

function Lead({ href }: { href: Href }) {
  useEffect(leadToSignIn, [])
  return <Redirect href={href} />
}
