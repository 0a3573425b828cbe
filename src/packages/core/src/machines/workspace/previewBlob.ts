const PREVIEW_TYPES = new Map([
  ['png', 'image/png'],
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['gif', 'image/gif'],
  ['webp', 'image/webp'],
  ['avif', 'image/avif'],
  ['bmp', 'image/bmp'],
  ['mp4', 'video/mp4'],
  ['m4v', 'video/mp4'],
  ['webm', 'video/webm'],
  ['mov', 'video/quicktime'],
  ['mp3', 'audio/mpeg'],
  ['m4a', 'audio/mp4'],
  ['wav', 'audio/wav'],
  ['ogg', 'audio/ogg'],
  ['pdf', 'application/pdf'],
])

const VAGUE_TYPES = ['', 'application/octet-stream', 'text/plain']

/** Gives bytes that came without a telling type the one of their extension, so that a page can show them. */
export function previewBlob(path: string, bytes: Blob): Blob {
  const [sent = ''] = bytes.type.split(';')
  if (!VAGUE_TYPES.includes(sent.trim().toLowerCase())) return bytes
  const type = PREVIEW_TYPES.get(path.slice(path.lastIndexOf('.') + 1).toLowerCase())
  return type ? bytes.slice(0, bytes.size, type) : bytes
}
