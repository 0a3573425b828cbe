import { use } from 'react'
import { useWindowDimensions } from 'react-native'
import { type EdgeInsets, SafeAreaFrameContext, SafeAreaInsetsContext } from 'react-native-safe-area-context'

const NONE: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 }

/** What the device's own bars and corners take of the window; nothing outside a safe-area provider. */
export const useInsets = (): EdgeInsets => use(SafeAreaInsetsContext) ?? NONE

/** The whole window. Up to Android 14, `useWindowDimensions` leaves out the device's own bars, under which the app lies. */
export function useFrame(): { width: number; height: number } {
  const window = useWindowDimensions()
  return use(SafeAreaFrameContext) ?? window
}
