import { useFonts } from 'expo-font'
import { FONT_ASSETS } from './fontFaces'

/** Loads the app's faces with the platform's font loader: whether all are there, and why not. */
export const useFontFaces = (): [loaded: boolean, error: Error | null] => useFonts(FONT_ASSETS)
