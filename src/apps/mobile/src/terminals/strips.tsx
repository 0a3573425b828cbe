/*
 * Draws the strips that explain why a terminal can't be typed into and offer the way out.
 * StatusStrip chooses its text and buttons from the session's state, while the signed-out and
 * watching strips are fixed. All of them share the Strip frame, and StripRoom animates the space
 * around whichever one it is given.
 */
import { router } from 'expo-router'
import { type ReactElement, type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { FadeIn } from 'react-native-reanimated'
import { Button } from '../controls/Button'
import { Unfold } from '../controls/motion/Unfold'
import { Spinner } from '../controls/Spinner'
import { Txt, type TxtProps } from '../controls/Txt'
import { useT } from '../languages/useT'
import { MOTION } from '../theme/motion'
import { useTheme } from '../theme/useTheme'
import type { TerminalState } from './terminalSession'

/** Opens for a strip and shuts behind it softly, so that the terminal below does not jump. */
export function StripRoom({ children }: { children: ReactElement | null }) {
  // The strip last shown, kept so that there is still something to draw while the room shuts after
  // children has become null.
  const [last, setLast] = useState(children)
  // Set during render, so React renders again at once with the new value before anything is shown.
  // The comparison ends the loop, and a null never overwrites the kept strip.
  if (children && children !== last) setLast(children)
  return <Unfold open={children !== null}>{children ?? last}</Unfold>
}

/**
 * The fade runs when the frame mounts. StatusStrip returns this same component at its root in each
 * case, so moving from connecting to closed changes the content without fading in again.
 */
function Strip({ children, isStacked = false }: { children: ReactNode; isStacked?: boolean }) {
  const theme = useTheme()
  return (
    <Animated.View
      entering={FadeIn.duration(MOTION.duration.fast)}
      style={[
        styles.strip,
        isStacked && styles.stacked,
        { backgroundColor: theme.bg2, borderColor: theme.hairline },
      ]}
    >
      {children}
    </Animated.View>
  )
}

/**
 * The caller's props are spread last and win over these defaults; a passed style would replace the
 * one that lets the text fill the row.
 */
const Status = (props: TxtProps) => (
  <Txt fixed font="mono" size={12} line={17} style={styles.text} {...props} />
)

const Refusal = (props: TxtProps) => <Txt fixed role="alert" size={15} line={21} color="warn" {...props} />

interface StatusStripProps {
  state: TerminalState
  onReconnect: () => void
  /** Opens the machine's own terminal, when this one belongs to a workspace. */
  onWholeMachine: (() => void) | null
}

/** Says why nothing can be typed, and what to do about it. */
export function StatusStrip({
  state: { status, refused, closedReason },
  onReconnect,
  onWholeMachine,
}: StatusStripProps) {
  const t = useT()
  const theme = useTheme()
  // Everything that is not closed gets the spinner, and all but 'reconnecting' reads as
  // connecting. An open terminal would too, so the caller has to leave this strip out then.
  if (status !== 'closed') {
    return (
      <Strip>
        <Spinner size={14} color={theme.ink3} />
        <Status role="status" color="ink2">
          {t(status === 'reconnecting' ? 'term.reconnecting' : 'term.connecting')}
        </Status>
      </Strip>
    )
  }
  // Shared by both closed cases below, so a refused terminal can be dialled again as well.
  const reconnect = (
    <Button variant="ghost" label={t('term.reconnect')} onPress={onReconnect} style={styles.button} />
  )
  // Comes before closedReason because both can be set: a 401 leaves refused as 'signIn' and the
  // reason as 'unauthorized', and the refusal's own sentence is the one shown. Each refusal word
  // needs its string under term.refused.
  if (refused) {
    return (
      <Strip isStacked>
        <Refusal>{t(`term.refused.${refused}`)}</Refusal>
        <View style={styles.buttons}>
          {onWholeMachine && (
            <Button
              variant="primary"
              label={t('term.wholeMachineBtn')}
              onPress={onWholeMachine}
              style={styles.button}
            />
          )}
          {reconnect}
        </View>
      </Strip>
    )
  }
  // The reason is empty when redialling was simply given up, and then the plain sentence is used.
  return (
    <Strip>
      <Status role="alert" color="warn">
        {closedReason ? `${t('term.closedBy')} ${closedReason}` : t('term.closed')}
      </Status>
      {reconnect}
    </Strip>
  )
}

/** Nothing is dialled until somebody signs in. */
export function SignedOutStrip() {
  // Uses the same sentence as a terminal refused with 'signIn', but its button leads to the
  // sign-in screen instead of dialling again.
  const t = useT()
  return (
    <Strip isStacked>
      <Refusal>{t('term.refused.signIn')}</Refusal>
      <Button
        variant="primary"
        label={t('sess.signIn')}
        onPress={() => router.push('/sign-in')}
        style={styles.button}
      />
    </Strip>
  )
}

/** Somebody else types; the person can take over. */
export function WatchingStrip({ onTake }: { onTake: () => void }) {
  // Pressing only calls onTake; the strip stays until the caller stops drawing it.
  const t = useT()
  return (
    <Strip>
      <Status color="ink2">{t('term.watching')}</Status>
      <Button variant="ghost" label={t('term.take')} onPress={onTake} style={styles.button} />
    </Strip>
  )
}

/**
 * A 38-point button with 4 points of padding above and below already makes 46, so minHeight
 * matters for a strip with one line of text and no button.
 */
const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 14,
    paddingVertical: 4,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  stacked: { flexDirection: 'column', alignItems: 'flex-start', gap: 12, paddingVertical: 14 },
  text: { flex: 1 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 4 },
  button: { height: 38, paddingHorizontal: 10 },
})
