/*
 * Shows the chat navigator as a dialog panel at the left of a dimmed layer. Dismissing the layer,
 * pressing the strip beside the panel, closing the navigator and navigating from it all end in the
 * same onClose. No open state is held here, so the parent has to stop rendering the drawer when
 * onClose is called.
 */
import { useRef } from 'react'
import { StyleSheet, type View } from 'react-native'
import Animated, { css } from 'react-native-reanimated'
import { useInsets } from '../../controls/frame/insets'
import { KeyboardRoom } from '../../controls/frame/keyboard/KeyboardRoom'
import { entering } from '../../controls/motion/entering'
import { Press } from '../../controls/Press'
import { Layer } from '../../controls/sheets/Layer'
import { useFocusInside } from '../../controls/sheets/useFocusInside'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'
import { ChatNavigator } from './ChatNavigator'
import { useCopy } from './navigatorCopy'

/** The navigator at the left edge, over the whole window. */
export function ChatDrawer({ onClose }: { onClose: () => void }) {
  const theme = useTheme()
  const say = useCopy()
  const still = useStill()
  const { bottom, left } = useInsets()
  const panel = useRef<View>(null)
  // The panel has tabIndex -1, so code can focus it although it is no tab stop.
  useFocusInside(panel)
  return (
    <Layer onDismiss={onClose}>
      <Animated.View style={[styles.layer, !still && entering.fade]}>
        <Animated.View
          ref={panel}
          role="dialog"
          aria-label={say.title}
          tabIndex={-1}
          style={[styles.panel, { backgroundColor: theme.bg, paddingLeft: left }, !still && moves.slide]}
        >
          <ChatNavigator onClose={onClose} onNavigate={onClose} />
          <KeyboardRoom least={bottom} />
        </Animated.View>
        <Press aria-label={say.close} onPress={onClose} style={styles.scrim} />
      </Animated.View>
    </Layer>
  )
}

/**
 * Starts 32 to the left of its place; a still theme drops this together with the fade.
 */
const moves = css.create({
  slide: {
    animationDuration: '200ms',
    animationTimingFunction: 'ease-out',
    animationName: { from: { transform: [{ translateX: -32 }] }, to: { transform: [{ translateX: 0 }] } },
  },
})

/**
 * The scrim takes what the panel leaves: in a layer 400 wide the panel gets 352 and the scrim 48,
 * while at 1000 the maximum leaves 380 and 620.
 */
const styles = StyleSheet.create({
  layer: { flex: 1, flexDirection: 'row', backgroundColor: 'rgba(0, 0, 0, 0.62)' },
  panel: { width: '88%', maxWidth: 380, outlineWidth: 0 },
  scrim: { flex: 1, outlineOffset: -4 },
})
