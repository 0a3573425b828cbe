import type { RefObject } from 'react'
import type { View } from 'react-native'

/** On the phone a layer is a window of its own, and the system moves the focus into it. */
export function useFocusInside(_panel: RefObject<View | null>): void {}
