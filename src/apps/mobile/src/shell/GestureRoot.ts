/** The view in which the phone looks for gestures. */
export { GestureHandlerRootView as GestureRoot } from 'react-native-gesture-handler'
