/*
 * Draws the full-screen dialog in which the account terms are accepted, with two optional ticks
 * for diagnostics and analytics. It keeps no state of its own: choices, failure and progress come
 * in as props, and ticks, saving and closing go back through callbacks. The surface picks between
 * two wordings; without one, the sheet also offers the local note and puts an arrow on the main
 * button. Saving stays disabled until the terms are ticked.
 */
import { router } from 'expo-router'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { useInsets } from '../controls/frame/insets'
import { links } from '../controls/frame/links'
import { Layer } from '../controls/sheets/Layer'
import { Caption, Hint, Txt } from '../controls/Txt'
import { openOutside } from '../platform/links'
import { LEGAL_URL } from '../service/origins'
import { useAuthCopy } from '../signIn/authCopy'
import { LoadingMark } from '../signIn/startup/LoadingMark'
import { useTheme } from '../theme/useTheme'
import type { ConsentChoices } from './consentClient'
import { CheckBox, MainButton, TextLink } from './consentControls'

interface ConsentSheetProps {
  /** The surface whose door asked; null when the strip did. */
  surface: string | null
  choices: ConsentChoices
  /**
   * One message stands for a failed check, a failed save and a link that did not open, since the
   * caller keeps a single error flag.
   */
  failed: boolean
  submitting: boolean
  /**
   * Gets the full set of choices, not just the changed one.
   */
  onChange: (choices: ConsentChoices) => void
  onSave: () => void
  onLinkFailed: () => void
  onClose: () => void
}

export function ConsentSheet(props: ConsentSheetProps) {
  const { surface, choices, failed, submitting, onChange, onSave, onLinkFailed, onClose } = props
  const theme = useTheme()
  const copy = useAuthCopy()
  const { top, bottom } = useInsets()
  const title = surface ? copy.doorBefore : copy.before

  // Builds the tick for one choice and flips that alone: with only diagnostics on, pressing
  // accepted gives accepted and diagnostics true, analytics false. It is locked during a save, so
  // that the ticks on screen stay the ones being sent.
  const box = (name: keyof ConsentChoices, label: string) => (
    <CheckBox
      label={label}
      checked={choices[name]}
      disabled={submitting}
      onPress={() => onChange({ ...choices, [name]: !choices[name] })}
    />
  )
  // The catch turns a link that would not open into the sheet's error text; without it the
  // rejection would go unhandled.
  const openLegal = (page: string) => openOutside(`${LEGAL_URL}/${page}`).catch(onLinkFailed)

  // While a save runs, the layer gets no dismiss handler and the close link is disabled, so the
  // sheet is still there to show a failure.
  return (
    <Layer onDismiss={submitting ? undefined : onClose}>
      <View role="dialog" aria-modal aria-label={title} style={{ flex: 1, backgroundColor: theme.bg }}>
        <ScrollView
          contentContainerStyle={[styles.page, { paddingTop: top + 32, paddingBottom: bottom + 24 }]}
        >
          <View style={styles.column}>
            <View style={styles.head}>
              <LoadingMark size={64} moving={false} />
              <Txt role="heading" font="bold" size={24} align="center">
                {title}
              </Txt>
              <Hint align="center">{surface ? copy.doorBeforeHint(surface) : copy.beforeHint}</Hint>
            </View>
            <View>
              {box('accepted', copy.agree)}
              <View style={styles.legal}>
                <TextLink role="link" label={`${copy.terms} ↗`} onPress={() => openLegal('terms')} />
                <TextLink role="link" label={`${copy.privacy} ↗`} onPress={() => openLegal('privacy')} />
              </View>
            </View>
            <View style={[styles.optional, { borderTopColor: theme.border }]}>
              <Caption>{copy.optional}</Caption>
              {box('diagnostics', copy.diagnostics)}
              {box('analytics', copy.analytics)}
              <Caption line={17}>{copy.privacyHint}</Caption>
            </View>
            {failed && (
              <Hint role="alert" color="neg">
                {copy.consentError}
              </Hint>
            )}
            <MainButton
              label={surface ? copy.doorAccept : copy.enter}
              arrow={!surface}
              disabled={!choices.accepted}
              busy={submitting}
              onPress={onSave}
            />
            {!surface && (
              <Button label={copy.localNote} onPress={() => router.push(links.note({ local: 1 }))} />
            )}
            <View style={styles.foot}>
              <TextLink quiet role="link" label={copy.cookies} onPress={() => openLegal('cookies')} />
              <TextLink label={copy.close} disabled={submitting} onPress={onClose} />
            </View>
          </View>
        </ScrollView>
      </View>
    </Layer>
  )
}

/**
 * flexGrow lets a short page fill the window and sit in its middle, while a longer one scrolls.
 */
const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 24 },
  column: { width: '100%', maxWidth: 420, gap: 14 },
  head: { alignItems: 'center', gap: 10, marginBottom: 8 },
  legal: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 18, marginLeft: 34 },
  optional: { borderTopWidth: 1, paddingTop: 16, paddingBottom: 6, gap: 2 },
  foot: { alignItems: 'center', gap: 4 },
})
