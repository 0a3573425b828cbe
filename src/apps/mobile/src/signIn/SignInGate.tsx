/*
 * Fills a screen with an invitation to sign in, or with a loading sign while the session is being
 * restored. It does not look for a signed-in person, so the caller has to decide when to show it.
 */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { Button } from '../controls/Button'
import { Screen } from '../controls/frame/Screen'
import { EmptyState, Loading } from '../controls/Loaded'
import { useT } from '../languages/useT'
import { useSessionStore } from '../session/sessionStore'

interface SignInGateProps {
  title: string
  subtitle?: string
  text: string
  children?: ReactNode
}

/** Stands for a screen that needs an account. */
export function SignInGate({ title, subtitle, text, children }: SignInGateProps) {
  const t = useT()
  // Keeps the invitation from flashing up before the session is known.
  const isRestoring = useSessionStore(({ status }) => status === 'loading')
  return (
    <Screen title={title} subtitle={subtitle}>
      {isRestoring ? (
        <Loading />
      ) : (
        <EmptyState icon="shield" text={text}>
          <Button variant="primary" label={t('library.signIn')} onPress={() => router.push('/sign-in')} />
          {children}
        </EmptyState>
      )}
    </Screen>
  )
}
