/*
 * Draws the three controls of the consent screens: a text link, a checkbox and the wide main
 * button. Each hands its press handling to Press and adds only its look and its accessible state.
 * None keeps state of its own, so the caller has to pass the new values back after a press.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { Spinner } from '../controls/Spinner'
import { Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'

interface ActionProps {
  label: string
  onPress: () => void
  disabled?: boolean
}

/**
 * The rest of the props, role included, go straight to Press, which falls back to the button role
 * when none is given. Pressed and disabled share one dimmed look.
 */
export function TextLink({ label, quiet, ...press }: ActionProps & { quiet?: boolean; role?: 'link' }) {
  return (
    <Press
      {...press}
      hitSlop={{ top: 4, bottom: 4 }}
      style={({ pressed }) => [styles.link, (pressed || press.disabled) && styles.dim]}
    >
      <Txt font={quiet ? 'medium' : 'semibold'} size={13} color={quiet ? 'ink2' : 'accentText'}>
        {label}
      </Txt>
    </Press>
  )
}

/**
 * The box shows just what `checked` says, so `onPress` has to flip the caller's value. The whole
 * row is the target, at least 44 high around a box of 22.
 */
export function CheckBox({ label, checked, ...press }: ActionProps & { checked: boolean }) {
  const theme = useTheme()
  return (
    <Press {...press} role="checkbox" aria-label={label} aria-checked={checked} style={styles.choice}>
      <View
        style={[
          styles.box,
          checked
            ? { backgroundColor: theme.accent, borderColor: theme.accent }
            : { borderColor: theme.ink3 },
        ]}
      >
        {checked && <Icon name="check" size={14} color={theme.accentInk} />}
      </View>
      <Txt size={14} line={20} color="ink1" style={styles.words}>
        {label}
      </Txt>
    </Press>
  )
}

/** The wide button that leads on. It lights up once it can be pressed. */
export function MainButton({
  label,
  arrow,
  busy,
  disabled,
  onPress,
}: ActionProps & { arrow?: boolean; busy?: boolean }) {
  const theme = useTheme()
  // Busy blocks presses just as disabled does, but the background follows `disabled` alone, so a
  // button at work keeps its accent colour behind the spinner. The spinner replaces the text and
  // the arrow is drawn into it, so the explicit aria-label keeps the name steady: "Next" is read
  // as "Next" even where "Next →" is shown.
  return (
    <Press
      shrinks
      aria-label={label}
      disabled={disabled || busy}
      busy={busy}
      onPress={onPress}
      style={[styles.main, { backgroundColor: disabled ? theme.surfaceStrong : theme.accent }]}
    >
      {busy ? (
        <Spinner color={theme.accentInk} />
      ) : (
        <Txt font="bold" size={15.5} align="center" color={disabled ? 'ink3' : 'accentInk'}>
          {arrow ? `${label} →` : label}
        </Txt>
      )}
    </Press>
  )
}

const styles = StyleSheet.create({
  link: { minHeight: 36, justifyContent: 'center' },
  dim: { opacity: 0.6 },
  choice: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  box: {
    width: 22,
    height: 22,
    borderRadius: 7,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1 },
  main: {
    minHeight: 50,
    borderRadius: 14,
    paddingHorizontal: 16,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
