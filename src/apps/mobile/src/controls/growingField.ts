import { Platform, type TextStyle } from 'react-native'

/** For a text input of several lines: a phone's grows with its text by itself, a page's must be told to. */
export const GROWING =
  Platform.OS === 'web'
    ? { props: { rows: 1 }, style: { fieldSizing: 'content', outlineStyle: 'none' } as unknown as TextStyle }
    : {}
