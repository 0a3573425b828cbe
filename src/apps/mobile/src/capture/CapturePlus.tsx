/*
 * Decides whether the floating capture button belongs on the current route, and draws it with the
 * sheet it opens. The button gives way on listed routes, in conversations, while the keyboard is
 * up and while the feedback tool is open. Whether the sheet is open is state of the button, so
 * hiding the button closes the sheet too.
 */
import { usePathname } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useBottomChrome } from '../controls/frame/bottomChrome'
import { useInsets } from '../controls/frame/insets'
import { useKeyboardInset } from '../controls/frame/keyboard/useKeyboardInset'
import { CAPTURE_FAB_RAIL_BOTTOM, CAPTURE_FAB_SIZE, fabBottom } from '../controls/frame/tabBar'
import { useLayout } from '../controls/frame/windowLayout'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { useFeedbackTool } from '../feedback/feedbackTool'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { CaptureSheet } from './CaptureSheet'

/**
 * Compared with the whole path, so a longer path that begins with one of these keeps the button.
 */
const WITHOUT_BUTTON = new Set([
  '/',
  '/note',
  '/sign-in',
  '/desktop',
  '/profile',
  '/account-deletion',
  '/task',
  '/new-task',
  '/converse',
  '/listen',
  '/call',
  '/term',
  '/create',
  '/loop',
])

/** In a conversation the button would cover the person's own messages. */
const CONVERSATION = /^\/talk\/(?!(?:find|new)$)./

/** The floating "＋" and its sheet. */
export function CapturePlus() {
  const path = usePathname()
  const isTyping = useKeyboardInset() > 0
  const isGivingFeedback = useFeedbackTool((tool) => tool.open)
  // Stands after the hooks, which must run in the same order on each render. By the pattern,
  // /talk/find and /talk/new keep the button, while /talk/ab and /talk/finder lose it.
  if (WITHOUT_BUTTON.has(path) || CONVERSATION.test(path) || isTyping || isGivingFeedback) return null
  // The key gives each path its own button, so a sheet left open does not follow the person to the
  // next screen.
  return <PlusButton key={path} path={path} />
}

function PlusButton({ path }: { path: string }) {
  const t = useT()
  const theme = useTheme()
  const { rail } = useLayout()
  const inset = useInsets().bottom
  const chrome = useBottomChrome()
  const [isOpen, setOpen] = useState(false)
  // Beside a rail the button clears the larger of the safe inset and the bottom chrome, not their
  // sum.
  const bottom = rail ? Math.max(inset, chrome) + CAPTURE_FAB_RAIL_BOTTOM : fabBottom(inset, chrome)
  return (
    <>
      <Press
        shrinks
        aria-label={t('capture.plus.a11y')}
        onPress={() => setOpen(true)}
        style={[styles.button, { bottom, backgroundColor: theme.accent }]}
      >
        <Txt aria-hidden fixed size={34} line={40} color="bg">
          ＋
        </Txt>
      </Press>
      {isOpen && <CaptureSheet path={path} onClose={() => setOpen(false)} />}
    </>
  )
}

const styles = StyleSheet.create({
  button: {
    position: 'absolute',
    right: 18,
    zIndex: 70,
    elevation: 8,
    width: CAPTURE_FAB_SIZE,
    height: CAPTURE_FAB_SIZE,
    borderRadius: CAPTURE_FAB_SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
    boxShadow: '0px 6px 18px rgba(0, 0, 0, 0.3)',
  },
})
