import { router, usePathname } from 'expo-router'
import { useEffect, useRef } from 'react'
import { Platform } from 'react-native'
import { useResolvedLayout } from '../../controls/frame/layoutPref'
import { useSession } from '../../session/sessionStore'
import { DESKTOP_PATH, shouldEnterDesktop } from './desktopRules'

/** Opens the desktop view for a person whose layout it is, once in each run of the app. */
export function LayoutGate() {
  const layout = useResolvedLayout()
  const { isSignedIn: signedIn, mode } = useSession()
  const pathname = usePathname()
  const entered = useRef(false)
  useEffect(() => {
    if (pathname === DESKTOP_PATH) entered.current = true
    const native = Platform.OS !== 'web'
    if (shouldEnterDesktop({ layout, signedIn, mode, native, pathname, entered: entered.current })) {
      router.replace(DESKTOP_PATH)
    }
  }, [layout, signedIn, mode, pathname])
  return null
}
