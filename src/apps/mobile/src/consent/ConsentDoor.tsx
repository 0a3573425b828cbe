import { usePathname } from 'expo-router'
import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Appear } from '../controls/motion/Appear'
import { Hint, Txt } from '../controls/Txt'
import { useAuthCopy } from '../signIn/authCopy'
import { LoadingMark } from '../signIn/startup/LoadingMark'
import { useTheme } from '../theme/useTheme'
import { MainButton } from './consentControls'
import { useConsentState } from './consentState'

interface ConsentDoorProps {
  /** The name of what lies behind it. */
  surface: string
  /** The path at which it stands. */
  at: string
  children: ReactNode
}

const consentNow = useConsentState.getState

/** Keeps its children back until the account terms are accepted. When nobody can tell, it lets the person in. */
export function ConsentDoor({ surface, at, children }: ConsentDoorProps) {
  const theme = useTheme()
  const copy = useAuthCopy()
  const isHere = usePathname() === at
  const verdict = useConsentState((state) => state.verdict)
  const rechecked = useConsentState((state) => state.rechecked)
  /** How many checks had ended when this door asked for one more. */
  const [noted, setNoted] = useState(verdict === 'needed' ? rechecked : null)

  // The terms may have been accepted on another device since the last check.
  useLayoutEffect(() => {
    if (!isHere || consentNow().verdict !== 'needed') return
    setNoted(consentNow().rechecked)
    consentNow().recheck()
  }, [isHere])

  const showsCard = verdict === 'needed' && noted !== rechecked
  useEffect(() => {
    if (!showsCard || !isHere) return
    consentNow().door(1)
    return () => consentNow().door(-1)
  }, [showsCard, isHere])

  if (verdict === 'ok' || verdict === 'unknown') return children
  return (
    <View aria-live="polite" collapsable={false} style={styles.room}>
      {showsCard ? (
        <Appear style={[styles.card, { backgroundColor: theme.surface, borderColor: theme.border }]}>
          <Txt role="heading" font="bold" size={19}>
            {copy.doorTitle}
          </Txt>
          <Hint style={styles.hint}>{copy.doorHint(surface)}</Hint>
          <MainButton label={copy.doorOpen} onPress={() => consentNow().ask(surface)} />
        </Appear>
      ) : (
        <>
          <LoadingMark size={64} />
          <Hint>{copy.doorChecking(surface)}</Hint>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  room: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 20, gap: 14 },
  card: { width: '100%', maxWidth: 420, padding: 22, gap: 8, borderRadius: 20, borderWidth: 1 },
  hint: { marginBottom: 10 },
})
