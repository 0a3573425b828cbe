/*
 * Shows the web app in a web view under a bar with ways back, to reload and to the browser. Three
 * states steer it: whether the page has history, whether it has failed, and a counter that serves
 * as the view's key. The web view reports failures, history and its own end through callbacks,
 * which set these states. A failure swaps the view for a notice, and rebuilding puts a fresh view
 * in its place. Addresses are sorted by desktopNavigation before they load.
 */
import { useRef, useState } from 'react'
import { BackHandler, StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { alpha } from '../../controls/colour'
import { useInsets } from '../../controls/frame/insets'
import { KeyboardRoom } from '../../controls/frame/keyboard/KeyboardRoom'
import { setLayoutPref, useResolvedLayout } from '../../controls/frame/layoutPref'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Icon } from '../../controls/Icon'
import { Press, type PressState } from '../../controls/Press'
import { Hint, Txt } from '../../controls/Txt'
import { buildInfo } from '../../feedback/buildInfo'
import { useT } from '../../languages/useT'
import { BokoLoading } from '../../mascot/BokoLoading'
import { useBackButton } from '../../platform/backButton'
import { openOutside } from '../../platform/links'
import type { PageNavigation, WebViewHandle } from '../../platform/webView/types'
import { WebView } from '../../platform/webView/WebView'
import { RequireAuth } from '../../signIn/RequireAuth'
import { useTheme } from '../../theme/useTheme'
import { desktopAgent, desktopNavigation, desktopUrl } from './desktopRules'

/** The web app is signed in by the app's cookie, so it ends with whoever signs out. */
export const DesktopScreen = () => (
  <RequireAuth>
    <DesktopFrame />
  </RequireAuth>
)

/**
 * A failed opening is swallowed, so that it does not surface as an unhandled rejection; the person
 * simply stays where they are.
 */
const handOver = (url: string) => void openOutside(url).catch(() => undefined)

/**
 * The result tells the web view whether to load the address itself. An outside address is handed
 * over only from the top frame, so a frame embedded in the page cannot send the person out of the
 * app; there it is just refused. A blocked address goes nowhere in either case.
 */
function allows({ url, isTopFrame }: PageNavigation): boolean {
  const place = desktopNavigation(url)
  if (place === 'outside' && isTopFrame) handOver(url)
  return place === 'inside'
}

/** The whole web app, under a thin bar that leads back to the phone's own screens. */
export function DesktopFrame() {
  const t = useT()
  const theme = useTheme()
  const { top, left, right, bottom } = useInsets()
  const layout = useResolvedLayout()
  const page = useRef<WebViewHandle>(null)
  const [rebuilds, setRebuilds] = useState(0)
  const [canGoBack, setCanGoBack] = useState(false)
  const [failed, setFailed] = useState(false)

  // Raising the counter changes the key, so React discards the old web view and mounts a new one.
  // The history flag is reset with it, because it spoke of the view that is gone and would
  // otherwise send the back button to a page without history.
  function rebuild(): void {
    setFailed(false)
    setCanGoBack(false)
    setRebuilds((count) => count + 1)
  }

  // The page's own history comes first. The check for a failure matters because the flag may still
  // be true from before, while the notice has replaced the view and there is nothing to go back
  // in. After that the layout decides: the desktop layout closes the app, the phone layout leaves
  // the screen.
  useBackButton(() => {
    if (canGoBack && !failed) page.current?.goBack()
    else if (layout === 'desktop') BackHandler.exitApp()
    else leaveScreen()
  })

  // Reloading needs a mounted view, so after a failure the bar rebuilds instead. Of the HTTP
  // errors only those from 500 up bring the notice. The bottom inset is left out of the padding
  // here because KeyboardRoom takes it.
  return (
    <View
      style={[
        styles.fill,
        { backgroundColor: theme.bg, paddingTop: top, paddingLeft: left, paddingRight: right },
      ]}
    >
      <HandleBar onReload={() => (failed ? rebuild() : page.current?.reload())} />
      {failed ? (
        <View style={[styles.fill, styles.notice]}>
          <Hint role="alert" align="center">
            {t('desktop.error')}
          </Hint>
          <Button variant="primary" label={t('desktop.retry')} onPress={rebuild} style={styles.retry} />
        </View>
      ) : (
        <WebView
          key={rebuilds}
          ref={page}
          source={{ uri: desktopUrl() }}
          title={t('desktop.slot')}
          allows={allows}
          agentSuffix={desktopAgent(buildInfo().version)}
          autoplay
          background={theme.bg}
          loading={
            <View aria-live="polite" collapsable={false} style={styles.notice}>
              <BokoLoading />
              <Hint>{t('desktop.loading')}</Hint>
            </View>
          }
          onFailure={() => setFailed(true)}
          onHttpError={(status) => status >= 500 && setFailed(true)}
          onCanGoBack={setCanGoBack}
          onGone={rebuild}
        />
      )}
      <KeyboardRoom least={bottom} below={0} />
    </View>
  )
}

/**
 * Leaving alone would keep the desktop as the preferred layout, and shouldEnterDesktop asks for
 * exactly that layout.
 */
function toPhoneLayout(): void {
  setLayoutPref('phone')
  leaveScreen()
}

function HandleBar({ onReload }: { onReload: () => void }) {
  const t = useT()
  const { chrome, hairline, ink, ink1, ink2 } = useTheme()
  const tint = ({ pressed, hovered }: PressState) =>
    (pressed || hovered) && { backgroundColor: alpha(ink, 0.08) }
  const tool = (icon: string, label: string, onPress: () => void) => (
    <Press aria-label={label} hitSlop={6} onPress={onPress} style={(state) => [styles.tool, tint(state)]}>
      <Icon name={icon} size={17} color={ink2} />
    </Press>
  )
  return (
    <View style={[styles.bar, { backgroundColor: chrome, borderBottomColor: hairline }]}>
      <Press
        aria-label={t('desktop.back.a11y')}
        hitSlop={6}
        onPress={toPhoneLayout}
        style={(state) => [styles.back, tint(state)]}
      >
        <Icon name="back" size={16} color={ink1} />
        <Txt fixed font="medium" size={13} color="ink1">
          {t('desktop.back')}
        </Txt>
      </Press>
      {tool('refresh', t('desktop.reload'), onReload)}
      {tool('link', t('desktop.browser'), () => handOver(desktopUrl()))}
    </View>
  )
}

/**
 * The automatic right margin of `back` takes up the free width of the bar and pushes the two tools
 * to its far end.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  bar: {
    height: 40,
    paddingHorizontal: 6,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  back: {
    height: 34,
    marginRight: 'auto',
    paddingHorizontal: 8,
    borderRadius: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
  },
  tool: { width: 34, height: 34, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  notice: { alignItems: 'center', justifyContent: 'center', gap: 16, padding: 24 },
  retry: { alignSelf: 'center' },
})
