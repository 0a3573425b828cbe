/*
 * Draws the page that takes the place of a crashed screen and offers up to three ways on: home,
 * another try, and sending the report. The callbacks come from the boundary that shows it; the
 * page itself holds only how far the report has got. That state picks the button's label and
 * whether the note about a failed report shows. When the crash is looping, the wording and the
 * highlighted button steer away from trying again.
 */
import { useRef, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, useColorScheme, View } from 'react-native'
import { Txt } from '../controls/Txt'
import { themeOf } from '../theme/buildTheme'
import { ThemeContext } from '../theme/useTheme'
import { type CrashRecord, crashReportText } from './crashRecord'

// This page stands where the theme, the language or the string table may be what failed, and it is part of the
// start bundle: it brings its own colours and its own English words.

const COLOURS = {
  dark: { bg: '#0f1216', ink: '#e8e9ec', dim: '#9aa0a8', border: '#2a2f36' },
  light: { bg: '#f4f5f7', ink: '#1b1d21', dim: '#5f656d', border: '#d9dce1' },
}
const HIGHLIGHT = { fill: '#f5c400', ink: '#111' }

/**
 * The keys are also the states a report can be in, so a new state needs its label here.
 */
const REPORT_LABELS = {
  idle: 'Send report',
  sending: 'Sending…',
  done: 'Report sent',
  failed: 'Retry report',
}

export interface CrashScreenProps {
  record: CrashRecord
  /** The same crash came again right after "Try again". */
  looping?: boolean
  onRetry: () => void
  /**
   * Left out, there is no button for home, as when the crashed screen is home itself.
   */
  onHome?: () => void
  /** Rejects when the report did not go out. */
  onReport: (text: string) => Promise<unknown>
}

export function CrashScreen({ record, looping = false, onRetry, onHome, onReport }: CrashScreenProps) {
  // Dark stands in whenever the system names no scheme.
  const scheme = useColorScheme() === 'light' ? 'light' : 'dark'
  const { bg, ink, dim, border } = COLOURS[scheme]
  const [report, setReport] = useState<keyof typeof REPORT_LABELS>('idle')
  // A ref, since a second tap can come before the state is drawn anew. It stays taken after a
  // success, so one crash page sends its report at most once; only a failure frees it for a retry.
  const isTaken = useRef(false)

  // Never rejects: a failure of `onReport` ends as the "failed" state, so the button may call it
  // without handling the promise.
  async function sendReport() {
    if (isTaken.current) return
    isTaken.current = true
    setReport('sending')
    try {
      await onReport(crashReportText(record))
      setReport('done')
    } catch {
      isTaken.current = false
      setReport('failed')
    }
  }

  // At most one button is lit. Home is lit when the crash loops; "Try again" is lit only on a
  // first crash without a way home. In the other cases all are plain.
  const plain = { fill: 'transparent', border, ink }
  const lit = { ...HIGHLIGHT, border: HIGHLIGHT.fill }
  return (
    <ThemeContext value={themeOf('zen', scheme)}>
      <ScrollView style={{ flex: 1, backgroundColor: bg }} contentContainerStyle={styles.page}>
        <View aria-live="assertive" collapsable={false} style={styles.column}>
          <Txt aria-hidden fixed font="mono" size={46} color={ink}>
            {'>_<'}
          </Txt>
          <Txt role="heading" font="bold" size={22} align="center" color={ink}>
            {looping ? 'This screen keeps failing' : 'This screen stopped'}
          </Txt>
          <Txt size={15} line={22} align="center" color={dim}>
            {looping
              ? 'Opening it again lands in the same place, so the way out is another screen.'
              : 'Nothing of your work is lost: shells, runs and agents live on your machine, not in this app.'}
          </Txt>
          <Txt size={13} align="center" color={dim}>
            The technical details travel with the report.
          </Txt>
          <View style={styles.buttons}>
            {onHome && <Way label="Go to Home" onPress={onHome} look={looping ? lit : plain} />}
            <Way label="Try again" onPress={onRetry} look={looping || onHome ? plain : lit} />
            <Way label={REPORT_LABELS[report]} onPress={sendReport} look={plain} />
          </View>
          {report === 'failed' && (
            <Txt size={13} line={19} align="center" color={dim}>
              The report did not go out. It is kept on the phone and offered again next time.
            </Txt>
          )}
        </View>
      </ScrollView>
    </ThemeContext>
  )
}

interface WayProps {
  label: string
  onPress: () => void
  look: { fill: string; border: string; ink: string }
}

/**
 * The press event is dropped on the way, so callbacks such as `onRetry` get no argument they do
 * not expect.
 */
const Way = ({ label, onPress, look }: WayProps) => (
  <Pressable
    role="button"
    onPress={() => onPress()}
    style={({ pressed }) => [
      styles.button,
      { backgroundColor: look.fill, borderColor: look.border, opacity: pressed ? 0.7 : 1 },
    ]}
  >
    <Txt font="semibold" color={look.ink}>
      {label}
    </Txt>
  </Pressable>
)

/**
 * With `flexGrow` a short page fills the window and sits in its middle, while a longer one, as
 * with large text, can still scroll.
 */
const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
  column: { width: '100%', maxWidth: 420, alignItems: 'center', gap: 12 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8, marginTop: 12 },
  button: {
    minHeight: 46,
    paddingHorizontal: 14,
    borderRadius: 14,
    borderWidth: 1,
    justifyContent: 'center',
  },
})
