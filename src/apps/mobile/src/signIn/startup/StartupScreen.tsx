import { useRouter } from 'expo-router'
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useInsets } from '../../controls/frame/insets'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { useLang } from '../../languages/language'
import { useTheme } from '../../theme/useTheme'
import { LoadingMark } from './LoadingMark'
import { startupSizes } from './startupSizes'

const COPY = {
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
}

/** What the person sees until the app knows whether somebody is signed in. */
export function StartupScreen({ compact = false }: { compact?: boolean }) {
  const theme = useTheme()
  const copy = COPY[useLang()]
  const insets = useInsets()
  const { width, height } = useWindowDimensions()
  const { mark, title, space } = startupSizes(width, height)
  const { medium, semibold } = theme.type.weight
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
        <Text style={[styles.headingText, { color: theme.ink3, fontFamily: semibold }]}>{copy.space}</Text>
      </View>

      <View style={[styles.centre, { paddingVertical: space }]}>
        <LoadingMark size={mark} orbit />
        <Text
          role="heading"
          style={{ color: theme.ink, fontFamily: medium, fontSize: title, letterSpacing: -1.8, marginTop: 8 }}
        >
          Corvane<Text style={{ color: theme.accentText }}>.</Text>
        </Text>
        <Text style={[styles.tagline, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
          {copy.tagline}
        </Text>
        <View
          role="status"
          aria-live="polite"
          style={[styles.pill, { backgroundColor: theme.surface, borderColor: theme.border }]}
        >
          <View style={[styles.pillDot, { backgroundColor: theme.accent }]} />
          <Text style={[styles.pillText, { color: theme.ink1, fontFamily: medium }]}>{copy.opening}</Text>
        </View>
      </View>

      <View style={styles.footer}>
        {!compact && <NoteButton label={copy.note} />}
        <Text style={[styles.promise, { color: theme.ink3, fontFamily: theme.type.family.sans }]}>
          {copy.promise}
        </Text>
      </View>
    </ScrollView>
  )
}

/** Notes on the phone need no session, so this way is open while the session is still being restored. */
function NoteButton({ label }: { label: string }) {
  const theme = useTheme()
  const router = useRouter()
  return (
    <Press
      shrinks
      aria-label={label}
      onPress={() => router.push('/note?local=1')}
      style={({ pressed }) => [
        styles.note,
        { backgroundColor: pressed ? theme.bg2 : theme.surface, borderColor: theme.border },
      ]}
    >
      <Icon name="plus" color={theme.accentText} />
      <Text style={[styles.noteText, { color: theme.ink, fontFamily: theme.type.weight.medium }]}>
        {label}
      </Text>
      <Text style={[styles.noteSign, { color: theme.ink3 }]}>↗</Text>
    </Press>
  )
}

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
  headingText: { fontSize: 10, letterSpacing: 2.2 },
  centre: { alignItems: 'center' },
  tagline: { fontSize: 15, textAlign: 'center', marginTop: 4 },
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
  pillText: { fontSize: 12 },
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
  noteSign: { fontSize: 16 },
  noteText: { flex: 1, fontSize: 14.5 },
  promise: { fontSize: 11, textAlign: 'center' },
})
