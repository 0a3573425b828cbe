import { useIsFocused } from 'expo-router'
import type { ReactNode } from 'react'
import { Modal } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { LayerGuests } from './AboveLayers'

export interface LayerProps {
  /** Called by the device's way back, and by Escape. */
  onDismiss?: () => void
  children?: ReactNode
}

/**
 * Lies over the whole window, wherever it is drawn, and keeps touches and the focus from all beneath it. While
 * another screen covers its own it is taken down: what is typed in it belongs to the component that draws it.
 */
export function Layer({ onDismiss, children }: LayerProps) {
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      visible={useIsFocused()}
      onRequestClose={() => onDismiss?.()}
    >
      {/* A modal is a window of its own, which the app's gesture root does not reach. */}
      <GestureHandlerRootView>
        {children}
        <LayerGuests />
      </GestureHandlerRootView>
    </Modal>
  )
}
