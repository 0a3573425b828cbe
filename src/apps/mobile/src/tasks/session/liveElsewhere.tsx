/*
 * Draws the two notices for a conversation that is also open in a terminal: a strip with a button
 * that leads there, and a bottom sheet that explains a refused turn. The sheet gets its buttons
 * from sessionLiveChoices and hands back the one that was pressed. Neither keeps state or acts
 * itself; the caller does that in onTerminal and onChoose.
 */
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { alpha } from '../../controls/colour'
import { BottomSheet } from '../../controls/sheets/BottomSheet'
import { Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { type LiveChoice, sessionLiveChoices } from '../runRequests'

/** Says that the conversation is open in a terminal, and leads there. */
export function LiveBanner({ onTerminal }: { onTerminal: () => void }) {
  const theme = useTheme()
  const t = useT()
  return (
    <View
      style={[
        styles.banner,
        { backgroundColor: alpha(theme.pos, 0.08), borderColor: alpha(theme.pos, 0.35) },
      ]}
    >
      <View style={styles.texts}>
        <Txt font="semibold" size={13.5}>
          {t('thr.liveBanner')}
        </Txt>
        <Hint size={12} line={16}>
          {t('thr.liveBannerHint')}
        </Hint>
      </View>
      <Button
        variant="ghost"
        icon="code"
        label={t('thr.terminal')}
        onPress={onTerminal}
        style={styles.terminal}
      />
    </View>
  )
}

/**
 * Looked up by choice. The same name also makes the key of the button's text, so each choice that
 * sessionLiveChoices returns needs an entry here and a text under "task.live.".
 */
const VARIANTS = { terminal: 'block', shells: 'block', newTask: 'primary', cancel: 'ghost' } as const

/** Why a turn was refused, and the ways on. */
export function LiveSheet({
  hasShell,
  onChoose,
}: {
  /**
   * Only passed on to sessionLiveChoices, which settles which buttons there are and in what order.
   */
  hasShell: boolean
  /**
   * Closing the sheet without a button also comes here, as 'cancel', so the caller has one way out
   * to handle.
   */
  onChoose: (choice: LiveChoice) => void
}) {
  const t = useT()
  return (
    <BottomSheet title={t('task.live.title')} onClose={() => onChoose('cancel')}>
      <Hint size={14} line={21} style={styles.why}>
        {t('task.live.why')}
      </Hint>
      {sessionLiveChoices({ hasShell }).map((choice) => (
        <Button
          key={choice}
          variant={VARIANTS[choice]}
          label={t(`task.live.${choice}`)}
          onPress={() => onChoose(choice)}
          style={styles.choice}
        />
      ))}
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 12,
    paddingVertical: 9,
    borderWidth: 1,
    borderRadius: 14,
  },
  texts: { flex: 1, gap: 2 },
  terminal: { alignSelf: 'center', paddingHorizontal: 12 },
  why: { marginBottom: 6 },
  choice: { alignSelf: 'stretch' },
})
