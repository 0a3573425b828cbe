import { Platform, type TextInputProps, type TextStyle } from 'react-native'

/** For a text input of several lines: a phone's grows with its text by itself, a browser's must be told to. */
export const GROWING =
  Platform.OS === 'web'
    ? { props: { rows: 1 }, style: { fieldSizing: 'content', outlineStyle: 'none' } as unknown as TextStyle }
    : {}

/** Makes the return key of such an input submit. A browser has that only together with a loss of the focus. */
export function submitsOnReturn(submit?: () => void): TextInputProps {
  if (Platform.OS !== 'web') return { submitBehavior: 'submit', returnKeyType: 'done' }
  return {
    onKeyPress(event) {
      const { key, isComposing } = event.nativeEvent as KeyboardEvent
      if (key !== 'Enter' || isComposing) return
      event.preventDefault()
      submit?.()
    },
  }
}
