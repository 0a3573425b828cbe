/*
 * Shows a code as one big button and confirms a copy for two seconds. The copying itself is left
 * to onCopy; its answer decides whether the caption changes, and a timer changes it back.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { alpha } from '../controls/colour'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'
import { useAuthCopy } from './authCopy'

const COPIED_MS = 2000

/** The connection code, large enough to read across the table; a tap copies it. */
export function HandoffCode({
  userCode,
  onCopy,
}: {
  userCode: string
  /** Tells whether the code was copied. */
  onCopy: (userCode: string) => Promise<boolean>
}) {
  const theme = useTheme()
  const copy = useAuthCopy()
  const [copied, setCopied] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  // Stops a running timer on unmount, so it does not set state on a component that is gone.
  useEffect(() => () => clearTimeout(timer.current), [])

  const press = async () => {
    // When nothing was copied the caption stays as it was, and a running confirmation keeps its
    // time.
    if (!(await onCopy(userCode))) return
    setCopied(true)
    // A second copy starts the two seconds afresh: taps at 0 and 1500 ms end the confirmation at
    // 3500 ms, not at 2000.
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setCopied(false), COPIED_MS)
  }

  const action = copied ? copy.copied : copy.copy
  return (
    <Press
      aria-label={`${action}: ${userCode}`}
      onPress={() => void press()}
      style={({ pressed, hovered }) => [
        styles.box,
        {
          borderRadius: theme.radii[20],
          borderColor: alpha(theme.accent, 0.4),
          backgroundColor: alpha(theme.accent, pressed || hovered ? 0.16 : 0.1),
        },
      ]}
    >
      <Txt
        selectable
        numberOfLines={1}
        adjustsFontSizeToFit
        fixed
        font="monoBold"
        size={32}
        align="center"
        style={styles.code}
      >
        {userCode}
      </Txt>
      <Txt aria-live="polite" font="medium" color="accentText" size={13}>
        {action}
      </Txt>
    </Press>
  )
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', gap: 6, paddingVertical: 20, paddingHorizontal: 12, borderWidth: 1 },
  code: { letterSpacing: 3 },
})
