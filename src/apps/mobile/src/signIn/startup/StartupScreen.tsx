/*
 * Shows a heading, the moving brand mark with a status line, and a footer while the app opens. It
 * decides nothing about the session: it reads theme, language, insets and window size, and draws
 * from them. The window size goes through `startupSizes`, whose mark size is passed on to
 * `LoadingMark`. The one control is the note button, which a compact screen leaves out.
 */
import { useRouter } from 'expo-router'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useInsets } from '../../controls/frame/insets'
import { links } from '../../controls/frame/links'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { Txt } from '../../controls/Txt'
import { defineCopy } from '../../languages/defineCopy'
import { useTheme } from '../../theme/useTheme'
import { LoadingMark } from './LoadingMark'
import { startupSizes } from './startupSizes'

/**
 * Both languages need the same keys, since the screen reads them by name whichever is in use.
 */
const useCopy = defineCopy({
  en: {
    space: 'YOUR PERSONAL SPACE',
    tagline: 'Everything that matters. Together.',
    opening: 'Opening your space…',
    note: 'Note on this device',
    promise: 'Your thoughts, plans and work, connected.',
  },
  ru: {
    space: 'ТВОЁ ЛИЧНОЕ ПРОСТРАНСТВО',
    tagline: 'Всё важное. Вместе.',
    opening: 'Открываю твоё пространство…',
    note: 'Заметка на устройстве',
    promise: 'Мысли, планы и дела, связанные воедино.',
  },
})

/** What the person sees until the app knows whether somebody is signed in. */
export function StartupScreen({ compact = false }: { compact?: boolean }) {
  const theme = useTheme()
  const copy = useCopy()
  // Added to the page's own padding, so the heading and footer clear the system bars while the
  // background still fills the screen.
  const insets = useInsets()
  // Follows the window, so turning the device or resizing it chooses the sizes afresh.
  const { width, height } = useWindowDimensions()
  // A window of 390 × 844 would leave room for a mark of (390 − 48) / 2.4 = 142.5, which is capped
  // at 104. At a width of 280 the mark is about 96.7, and its orbit fills the 232 between the
  // margins.
  const { mark, title, space } = startupSizes(width, height)
  // The page grows to at least the height of the window, which spreads its three blocks apart;
  // when they need more, it scrolls. The status pill is a polite live region, so a screen reader
  // can announce it without interrupting, and `collapsable={false}` keeps its native view.
  return (
    <ScrollView
      style={{ flex: 1, backgroundColor: theme.bg }}
      contentContainerStyle={[
        styles.page,
        { paddingTop: insets.top + 18, paddingBottom: insets.bottom + 20 },
      ]}
    >
      <View style={[styles.heading, { borderBottomColor: theme.hairline }]}>
        <View style={[styles.headingDot, { backgroundColor: theme.accentText }]} />
        <Txt font="semibold" size={10} color="ink3" style={styles.headingText}>
          {copy.space}
        </Txt>
      </View>

      <View style={[styles.centre, { paddingVertical: space }]}>
        <LoadingMark size={mark} orbit />
        <Txt role="heading" font="medium" size={title} style={{ letterSpacing: -1.8, marginTop: 8 }}>
          Corvane<Txt color="accentText">.</Txt>
        </Txt>
        <Txt size={15} align="center" color="ink2" style={styles.tagline}>
          {copy.tagline}
        </Txt>
        <View
          role="status"
          aria-live="polite"
          collapsable={false}
          style={[styles.pill, { backgroundColor: theme.surface, borderColor: theme.border }]}
        >
          <View style={[styles.pillDot, { backgroundColor: theme.accent }]} />
          <Txt font="medium" size={12} color="ink1">
            {copy.opening}
          </Txt>
        </View>
      </View>

      <View style={styles.footer}>
        {!compact && <NoteButton label={copy.note} />}
        <Txt size={11} align="center" color="ink3">
          {copy.promise}
        </Txt>
      </View>
    </ScrollView>
  )
}

/** Notes on the phone need no session, so this way is open while the session is still being restored. */
function NoteButton({ label }: { label: string }) {
  const theme = useTheme()
  const router = useRouter()
  // `push` puts the note on top of this screen rather than in its place. The accessible name is
  // the label alone, without the arrow, which is just drawn. The fill changes under the finger, so
  // the style is a function of the press.
  return (
    <Press
      shrinks
      aria-label={label}
      onPress={() => router.push(links.note({ local: 1 }))}
      style={({ pressed }) => [
        styles.note,
        { backgroundColor: pressed ? theme.bg2 : theme.surface, borderColor: theme.border },
      ]}
    >
      <Icon name="plus" color={theme.accentText} />
      <Txt font="medium" size={14.5} style={styles.noteText}>
        {label}
      </Txt>
      <Txt size={16} color="ink3">
        ↗
      </Txt>
    </Press>
  )
}

/**
 * The page's side padding of 24 has a partner in `startupSizes`, which takes 48 off the width for
 * both sides. Change them together, or the orbit of a narrow window no longer fits between the
 * margins.
 */
const styles = StyleSheet.create({
  page: { flexGrow: 1, justifyContent: 'space-between', paddingHorizontal: 24 },
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    paddingBottom: 14,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  headingDot: { width: 5, height: 5, borderRadius: 2.5 },
  headingText: { letterSpacing: 2.2 },
  centre: { alignItems: 'center' },
  tagline: { marginTop: 4 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    marginTop: 22,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 999,
    borderWidth: 1,
  },
  pillDot: { width: 6, height: 6, borderRadius: 3 },
  footer: { alignSelf: 'center', width: '100%', maxWidth: 320, gap: 14 },
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 18,
    minHeight: 52,
    borderRadius: 16,
    borderWidth: 1,
  },
  noteText: { flex: 1 },
})
