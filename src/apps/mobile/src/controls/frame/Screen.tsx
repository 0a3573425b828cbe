import { type ReactNode, useRef } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { type Toaster, ToastHost } from '../sheets/useToast'
import { AppBar } from './AppBar'
import { useBottomChrome } from './bottomChrome'
import { useInsets } from './insets'
import { KeyboardRoom } from './keyboard/KeyboardRoom'
import { leaveScreen } from './leaveScreen'
import { useScreenInView } from './pageFocus'
import { WebStatusBar } from './StatusBar'
import { type FrameKind, screenBottom } from './screenBottom'
import { ScreenList, ScreenThread } from './scrolling/ScreenList'
import { BottomPadding, ScreenScroll } from './scrolling/ScreenScroll'
import { useLayout } from './windowLayout'

interface ScreenProps {
  /** "screen" unless given. */
  kind?: FrameKind
  /** Without a title there is no bar: give a `header`, or nothing. */
  title?: string
  subtitle?: string | null
  /** Controls at the right end of the bar. */
  trailing?: ReactNode
  /** Unless given, a tab has no way back and every other screen is left by `leaveScreen`; null shows none. */
  onBack?: (() => void) | null
  /** A line under the bar. */
  divider?: boolean
  /** Stays in place under the bar: a search field, segments, a bar of the screen's own. */
  header?: ReactNode
  /** Stays at the bottom and rides on the keyboard: a composer, a form's button. It brings its own padding. */
  footer?: ReactNode
  /** From `useToast`; it floats above the footer. */
  toast?: Toaster
  /** One of `Screen.Scroll`, `Screen.List` and `Screen.Thread`, or any view; and the sheets that are open. */
  children?: ReactNode
  style?: StyleProp<ViewStyle>
  testID?: string
}

/**
 * The frame of every screen: background, bar, and room for the status bar, the dock, the capture button and the
 * keyboard. The body shrinks for the keyboard, so a screen adds no inset or keyboard padding of its own.
 */
export function Screen({
  kind = 'screen',
  title,
  subtitle,
  trailing,
  onBack,
  divider = false,
  header,
  footer,
  toast,
  children,
  style,
  testID,
}: ScreenProps) {
  const theme = useTheme()
  const page = useRef<View>(null)
  useScreenInView(page, title)
  const { rail } = useLayout()
  const inset = useInsets().bottom
  const chrome = useBottomChrome()
  const { padding, least, below } = screenBottom({ kind, hasFooter: !!footer, rail, inset, chrome })
  // Above the dock the capture button would cover the end of a toast.
  const tabToastBottom = rail ? 28 : padding
  return (
    <View ref={page} testID={testID} style={[styles.fill, { backgroundColor: theme.bg }, style]}>
      <WebStatusBar />
      {title !== undefined && (
        <AppBar
          title={title}
          subtitle={subtitle}
          trailing={trailing}
          onBack={onBack === undefined && kind !== 'tab' ? leaveScreen : (onBack ?? undefined)}
          safeTop={false}
          style={divider && [styles.divider, { borderBottomColor: theme.hairline }]}
        />
      )}
      {header}
      <View style={styles.fill}>
        <ToastHost toast={toast} bottom={footer ? 10 : kind === 'tab' ? tabToastBottom : inset + 24}>
          <BottomPadding value={padding}>{children}</BottomPadding>
        </ToastHost>
      </View>
      {footer}
      <KeyboardRoom least={least} below={below} />
    </View>
  )
}

Screen.Scroll = ScreenScroll
Screen.List = ScreenList
Screen.Thread = ScreenThread

const styles = StyleSheet.create({
  fill: { flex: 1 },
  divider: { borderBottomWidth: StyleSheet.hairlineWidth },
})
