import { NavigationContext } from 'expo-router/react-navigation'
import { type RefObject, use, useEffect, useEffectEvent } from 'react'
import { BackHandler, type View } from 'react-native'

type LayerRef = RefObject<View | null>

/** Lets the person leave a layer over the screen with the device's way back. */
export function useLayer(_layer: LayerRef, onDismiss?: () => void): void {
  const navigation = use(NavigationContext)
  const dismissible = onDismiss !== undefined
  const goBack = useEffectEvent(() => {
    // Another screen may lie over the one with this layer.
    if (!onDismiss || navigation?.isFocused() === false) return false
    onDismiss()
    return true
  })
  useEffect(() => {
    if (!dismissible) return
    const back = BackHandler.addEventListener('hardwareBackPress', () => goBack())
    return () => back.remove()
  }, [dismissible])
}

/** Only a page has a keyboard focus to move. */
export function useFocusInside(_panel: LayerRef): void {}
