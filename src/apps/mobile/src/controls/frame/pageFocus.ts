import type { RefObject } from 'react'
import type { View } from 'react-native'

/** On the phone the system follows the screens by itself. */
export function useScreenInView(_screen: RefObject<View | null>, _title: string | undefined): void {}
