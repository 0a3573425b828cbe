import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { BackHandler, Platform } from 'react-native'

/** While its screen is in front, the device's back button calls `onBack` in place of leaving; null lets it leave. */
export function useBackButton(onBack: (() => void) | null): void {
  const takesBack = useIsFocused() && onBack !== null && Platform.OS !== 'web'
  const press = useEffectEvent(() => onBack?.())
  useEffect(() => {
    if (!takesBack) return
    const back = BackHandler.addEventListener('hardwareBackPress', () => {
      press()
      return true
    })
    return () => back.remove()
  }, [takesBack])
}
