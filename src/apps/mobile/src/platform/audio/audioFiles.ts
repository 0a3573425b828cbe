import { File, Paths } from 'expo-file-system'
import { deleteQuietly, writeBytes } from '../storage/documents'

/** The bytes of a recording, and its media type where the device knows more than the address tells. */
export async function readAudioFile(uri: string): Promise<{ bytes: Uint8Array<ArrayBuffer>; type: string }> {
  return { bytes: await new File(uri).bytes(), type: '' }
}

/** Puts audio into the cache folder, and gives the address from which it can be played. */
export function writeAudioFile(name: string, bytes: Uint8Array<ArrayBuffer>, _type: string): string {
  const file = new File(Paths.cache, name)
  try {
    writeBytes(file, bytes)
  } catch (failure) {
    deleteQuietly(file)
    throw failure
  }
  return file.uri
}

/** Never throws: the file lies in the cache folder, which the system empties. */
export const deleteAudioFile = (uri: string): void => deleteQuietly(new File(uri))
