import { IsFocusedContext } from 'expo-router/build/react-navigation/core/useIsFocused'
import { use } from 'react'

/** Whether another screen lies over the one around the mascot, which then rests. Outside of any screen none does. */
export const useCovered = (): boolean => use(IsFocusedContext) === false
