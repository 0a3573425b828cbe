/*
 * Draws a reminder with two links and a close button, and reports how tall it is. The height goes
 * out through reportBottomChrome at each layout and is set back to zero when the strip goes. What
 * the first link does is up to the caller; offline changes only the wording here.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { reportBottomChrome } from '../controls/frame/bottomChrome'
import { useInsets } from '../controls/frame/insets'
import { links } from '../controls/frame/links'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { useAuthCopy } from '../signIn/authCopy'
import { useTheme } from '../theme/useTheme'
import { TextLink } from './consentControls'

interface ConsentStripProps {
  /**
   * The caller sets it after a failed check, save or link, so it covers more than a lost
   * connection.
   */
  offline: boolean
  /** Tries again when offline, and opens the terms otherwise. */
  onAct: () => void
  onDismiss: () => void
}

/** The reminder along the bottom of the window. It stands in the flow: the screens give up its height. */
export function ConsentStrip({ offline, onAct, onDismiss }: ConsentStripProps) {
  const theme = useTheme()
  const copy = useAuthCopy()
  // The larger of the two wins: an inset of 34 stays 34, an inset of 0 gives 6.
  const paddingBottom = Math.max(useInsets().bottom, 6)
  // Acts on unmount alone; without it the last reported height would outlive the strip.
  useEffect(() => () => reportBottomChrome(0), [])
  return (
    <View
      accessibilityRole="summary"
      aria-label={copy.termsReminder}
      onLayout={({ nativeEvent }) => reportBottomChrome(nativeEvent.layout.height)}
      style={[styles.strip, { paddingBottom, backgroundColor: theme.chrome, borderTopColor: theme.border }]}
    >
      <View style={styles.words}>
        <Txt font="semibold" size={13} style={styles.line}>
          {offline ? copy.offlineTitle : copy.termsReminder}
        </Txt>
        <View style={styles.links}>
          <TextLink label={offline ? copy.retry : copy.reviewTerms} onPress={onAct} />
          <TextLink quiet label={copy.localNote} onPress={() => router.push(links.note({ local: 1 }))} />
        </View>
      </View>
      <Press aria-label={copy.close} onPress={onDismiss} style={styles.close}>
        <Txt fixed size={20} color="ink2">
          ×
        </Txt>
      </Press>
    </View>
  )
}

/**
 * The words wrap rather than squeeze the close button, which keeps its 44 by 44 size.
 */
const styles = StyleSheet.create({
  strip: { flexDirection: 'row', alignItems: 'center', paddingLeft: 16, paddingTop: 4, borderTopWidth: 1 },
  words: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 14 },
  line: { flexGrow: 1, paddingVertical: 4 },
  links: { flexShrink: 1, flexDirection: 'row', flexWrap: 'wrap', columnGap: 14 },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
})
