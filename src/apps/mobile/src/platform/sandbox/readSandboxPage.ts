import { Asset } from 'expo-asset'
import { File } from 'expo-file-system'
// Written by sandbox/bundle.js whenever the bundler starts.
import page from '../../../build/pocket/index.html'

export async function readSandboxPage(): Promise<string> {
  // In a release this copies the file out of the app's package; nothing is downloaded.
  const { localUri, uri } = await Asset.fromModule(page).downloadAsync()
  return new File(localUri ?? uri).text()
}
