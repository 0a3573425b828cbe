import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../languages/useT'
import { openOutside } from '../../platform/links'
import { useTheme } from '../../theme/useTheme'
import { alpha, lighten } from '../colour'
import { Icon } from '../Icon'
import { Press } from '../Press'
import { Txt } from '../Txt'
import { DESKTOP_URL, type DesktopChoice, shouldOfferDesktop } from './desktopOffer'
import { useLayout } from './windowLayout'

interface DesktopModeBannerProps {
  /** Opens the desktop workspace; without it the system's browser does. */
  onOpen?: () => void
  /** The caller's state for the answer, for a banner that may be taken down and drawn again on the same screen. */
  answer?: [DesktopChoice, (choice: DesktopChoice) => void]
}

/** Offers the full workspace on a window that has room for it. The answer holds as long as the banner does. */
export function DesktopModeBanner({ onOpen, answer }: DesktopModeBannerProps) {
  const theme = useTheme()
  const t = useT()
  const { tablet, width } = useLayout()
  const own = useState<DesktopChoice>('unanswered')
  const [choice, setChoice] = answer ?? own
  if (!shouldOfferDesktop({ inDesktop: false, choice, tablet, width })) return null

  // The light backgrounds would vanish on the accent.
  const onAccent = theme.scheme === 'dark' ? theme.bg : theme.accentInk
  const open = () => {
    setChoice('taken')
    if (onOpen) onOpen()
    else openOutside(DESKTOP_URL).catch(() => setChoice('unanswered'))
  }
  return (
    <View
      style={[
        styles.banner,
        { backgroundColor: alpha(theme.accent, 0.12), borderColor: alpha(theme.accent, 0.35) },
      ]}
    >
      <Icon name="code" size={18} color={theme.accent} />
      <View style={styles.texts}>
        <Txt font="medium" size={13.5}>
          {t('desktop.banner.title')}
        </Txt>
        <Txt size={12} color="ink2" style={styles.hint}>
          {t('desktop.banner.hint.app')}
        </Txt>
      </View>
      <Press
        onPress={open}
        hitSlop={{ top: 8, bottom: 8 }}
        style={({ pressed, hovered }) => [
          styles.open,
          {
            backgroundColor: pressed || hovered ? lighten(theme.accent, pressed ? 0.25 : 0.15) : theme.accent,
          },
        ]}
      >
        <Txt font="semibold" size={12.5} color={onAccent}>
          {t('desktop.banner.open')}
        </Txt>
      </Press>
      <Press
        aria-label={t('desktop.banner.stay.a11y')}
        onPress={() => setChoice('dismissed')}
        hitSlop={{ top: 8, bottom: 8, right: 8 }}
        style={styles.stay}
      >
        <Txt font="medium" size={12.5} color="ink2">
          {t('desktop.banner.stay')}
        </Txt>
      </Press>
    </View>
  )
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    borderWidth: 1,
    borderRadius: 14,
    paddingVertical: 10,
    paddingHorizontal: 12,
    marginBottom: 12,
  },
  texts: { flex: 1, minWidth: 0 },
  hint: { marginTop: 2 },
  open: { borderRadius: 10, paddingVertical: 8, paddingHorizontal: 12 },
  stay: { borderRadius: 10, paddingVertical: 8, paddingHorizontal: 6 },
})
