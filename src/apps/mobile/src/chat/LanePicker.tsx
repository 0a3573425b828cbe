/*
 * Draws the pills that decide where a chat is answered, from the stores for the chat's target, the
 * phone's models and the library. A press writes back to a store, and the new state redraws the
 * pills. The phone pill has a second role: with no model to name, it opens the models page and
 * leaves the target alone.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChatExecution } from '../chatTarget/chatExecution'
import { alpha } from '../controls/colour'
import { Press, type PressProps } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Txt } from '../controls/Txt'
import { loadKnowledge } from '../knowledge/embedding'
import { setUseKnowledge, useKnowledge } from '../knowledge/knowledgeStore'
import { useLang, useT } from '../languages/useT'
import { localModel } from '../models/catalogue'
import { useLocalLLM } from '../models/localLLM'
import { useTheme } from '../theme/useTheme'
import { laneOf, phoneLaneLabel } from './lanes'

const openPhoneModels = () => router.push('/local-models')

/** The pills above the composer: they choose the cloud or the phone, and switch the use of the phone's library. */
export function LanePicker() {
  const t = useT()
  const ru = useLang() === 'ru'
  const { target, phoneModel, setTarget, setPhoneModel } = useChatExecution()
  const { phase, installed, modelId } = useLocalLLM()
  const hasLibrary = useKnowledge(({ docs }) => docs.length > 0)
  const usesLibrary = useKnowledge((library) => library.useKnowledge)
  // The library pill depends on `docs`, so loading starts on mount and the pill appears once there
  // are documents. Nothing waits for the result.
  useEffect(() => {
    void loadKnowledge()
  }, [])

  const lane = laneOf(target)
  const isRunning = phase === 'ready' || phase === 'generating' || phase === 'loading'
  // The chosen model counts only while it is installed. With `b` chosen and only `a` installed
  // this gives `a`; with nothing installed it is undefined.
  const model = installed.includes(phoneModel) ? phoneModel : installed[0]
  // A running model can still name the pill when the installed list is empty, so a press then
  // selects the phone and does not open the models page.
  const named = model ?? (isRunning ? modelId : null)
  const phoneLabel = phoneLaneLabel({
    ru,
    supported: phase !== 'unavailable',
    ready: named !== null,
    model: named && localModel(named).label,
  })
  const choosePhone = () => {
    if (!named) return openPhoneModels()
    // The fallback model is stored before the target changes, so the chat does not move to the
    // phone with an id that is not installed. A model known only because it is running is not
    // stored.
    if (model && model !== phoneModel) setPhoneModel(model)
    setTarget('phone')
  }

  return (
    <View style={styles.line}>
      <LanePill
        label={ru ? 'Облачный BOKO' : 'Cloud BOKO'}
        isOn={lane === 'cloud'}
        givesWay={hasLibrary}
        onPress={() => setTarget('cloud')}
      />
      <LanePill
        label={phoneLabel}
        isOn={lane === 'phone'}
        isLive={isRunning}
        givesWay
        onPress={choosePhone}
        onLongPress={openPhoneModels}
      />
      {hasLibrary && (
        <LanePill
          isSwitch
          aria-label={t('chat.useKnowledgeA11y')}
          label={t('chat.useKnowledge')}
          isOn={usesLibrary}
          onPress={() => setUseKnowledge(!usesLibrary)}
          onLongPress={() => router.push('/knowledge')}
        />
      )}
    </View>
  )
}

interface LanePillProps extends Pick<PressProps, 'onPress' | 'onLongPress' | 'aria-label'> {
  label: string
  isOn: boolean
  /** The phone's model is loaded and could answer at once. */
  isLive?: boolean
  isSwitch?: boolean
  /** Its label may be cut short when the pills do not fit the line. */
  givesWay?: boolean
}

function LanePill({ label, isOn, isLive = false, isSwitch = false, givesWay, ...press }: LanePillProps) {
  const theme = useTheme()
  // Being chosen wins over being loaded: a running model shows its own colour only while its lane
  // is not selected.
  const dot = isOn ? theme.accent : isLive ? theme.pos : alpha(theme.ink3, 0.6)
  return (
    <Press
      {...press}
      {...(isSwitch ? { role: 'switch', 'aria-checked': isOn } : { selected: isOn })}
      hitSlop={{ top: 8, bottom: 8 }}
      style={(state) => [
        styles.pill,
        givesWay && styles.shrinks,
        {
          backgroundColor: pressFill(theme, state, isOn ? alpha(theme.accent, 0.14) : theme.surface),
          borderColor: isOn ? alpha(theme.accent, 0.55) : theme.hairline,
        },
      ]}
    >
      <View style={[styles.dot, { backgroundColor: dot }]} />
      <Txt fixed numberOfLines={1} font="mono" size={11} color={isOn ? 'ink' : 'ink2'} style={styles.shrinks}>
        {label}
      </Txt>
    </Press>
  )
}

/**
 * A pill is 28 high, and the `hitSlop` of 8 above and below makes 44 to touch. `shrinks` is needed
 * on the pill and on its text, or a long label could not be cut short.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: 6, paddingHorizontal: 14, paddingTop: 6 },
  pill: {
    height: 28,
    paddingHorizontal: 10,
    borderRadius: 14,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
  },
  shrinks: { flexShrink: 1 },
  dot: { width: 6, height: 6, borderRadius: 3 },
})
