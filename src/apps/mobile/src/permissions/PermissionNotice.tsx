/*
 * Draws the warning box that replaces a refused action, with a button that leads to the system
 * settings. A press asks the shared permission model to open them, and its true or false answer
 * decides whether the path by hand appears under the message. The box reads no status itself, so
 * the caller must take it away once the permission is granted.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../controls/colour'
import { Press } from '../controls/Press'
import { Hint, Txt } from '../controls/Txt'
import { useLang } from '../languages/language'
import { useTheme } from '../theme/useTheme'
import { blockedMessage, guideText, settingsLine, useGuideText } from './permissionCopy'
import type { PermissionKind } from './permissionModel'
import { permissions } from './permissions'

/** Stands in place of an action whose permission was refused; the caller decides when. */
export function PermissionNotice({ kind }: { kind: PermissionKind }) {
  const theme = useTheme()
  const lang = useLang()
  // Every press overwrites this, so a later success removes the path again. The model answers
  // false instead of rejecting, which is why the button needs no catch.
  const [failed, setFailed] = useState(false)
  return (
    <View
      role="alert"
      aria-live="assertive"
      collapsable={false}
      style={[styles.box, { borderColor: theme.warn, backgroundColor: alpha(theme.warn, 0.08) }]}
    >
      <Hint color="ink">{blockedMessage(kind, permissions().os, lang)}</Hint>
      {failed && <SettingsByHand kind={kind} />}
      <NoticeButton
        label={guideText('guide.openSettings', lang)}
        onPress={async () => setFailed(!(await permissions().openSettings()))}
      />
    </View>
  )
}

/** The way to a switch, for when the settings did not open. */
export function SettingsByHand({ kind }: { kind: PermissionKind }) {
  const text = useGuideText()
  // The text ends with a colon and a space, so the path can follow directly.
  return <Hint aria-live="polite">{text('guide.settingsFailed') + settingsLine(kind, permissions().os)}</Hint>
}

interface NoticeButtonProps {
  label: string
  /**
   * An async handler fits too, but its promise is not awaited here.
   */
  onPress: () => void
  disabled?: boolean
}

export function NoticeButton({ label, onPress, disabled = false }: NoticeButtonProps) {
  const theme = useTheme()
  return (
    <Press
      shrinks
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, { backgroundColor: theme.accent, opacity: disabled ? 0.6 : 1 }]}
    >
      <Txt font="semibold" color="accentInk">
        {label}
      </Txt>
    </Press>
  )
}

/**
 * Without `alignSelf` the button would stretch across the box instead of being as wide as its
 * label.
 */
const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: 14, padding: 14, gap: 10 },
  button: {
    minHeight: 44,
    paddingHorizontal: 16,
    borderRadius: 12,
    alignSelf: 'flex-start',
    justifyContent: 'center',
  },
})
