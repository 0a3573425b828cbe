import { use } from 'react'
import { type EdgeInsets, SafeAreaInsetsContext } from 'react-native-safe-area-context'

const NONE: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 }

/** What the device's own bars and corners take of the window; nothing outside a safe-area provider. */
export const useInsets = (): EdgeInsets => use(SafeAreaInsetsContext) ?? NONE
