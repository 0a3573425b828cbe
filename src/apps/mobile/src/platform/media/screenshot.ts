import { Platform } from 'react-native'
import type { LocalFile } from '../files/localFile'

/** The app's whole window as a temporary JPEG; `quality` goes from 0 to 1. */
export async function captureWindow(quality: number): Promise<LocalFile> {
  // In a browser the package draws the page anew, with a large library: nobody else should wait for that.
  const { captureScreen } = await import('react-native-view-shot')
  const result = Platform.OS === 'web' ? 'data-uri' : 'tmpfile'
  return { uri: await captureScreen({ format: 'jpg', quality, result }) }
}
