import { Platform } from 'react-native'
import type { LocalFile } from '../files/localFile'

/** The app's whole window as a temporary JPEG; `quality` goes from 0 to 1. */
export async function captureWindow(quality: number): Promise<LocalFile> {
  // In a browser the package needs a large library, which is loaded only when somebody takes a screenshot.
  const { captureScreen } = await import('react-native-view-shot')
  const result = Platform.OS === 'web' ? 'data-uri' : 'tmpfile'
  return { uri: await captureScreen({ format: 'jpg', quality, result }) }
}
