// A page's audio files are blobs in its memory.

export async function readAudioFile(uri: string): Promise<{ bytes: Uint8Array<ArrayBuffer>; type: string }> {
  // `fetch` also reads the blob addresses that `writeAudioFile` gives.
  const file = await (await fetch(uri)).blob()
  return { bytes: new Uint8Array(await file.arrayBuffer()), type: file.type }
}

/**
 * The address keeps the blob in memory until `deleteAudioFile` revokes it or the page closes, so
 * whoever asks for one has to delete it.
 */
export const writeAudioFile = (name: string, bytes: Uint8Array<ArrayBuffer>, type: string): string =>
  URL.createObjectURL(new File([bytes], name, { type }))

export const deleteAudioFile = (uri: string): void => URL.revokeObjectURL(uri)
