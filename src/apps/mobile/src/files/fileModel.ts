/**
 * Tells what a file is from its path, the start of its text or its git letter, without opening it.
 * The icon and the image check share one map from extension to icon, so an extension added under
 * `canvas` also makes its files images. Names are cut to their last segment first, and extensions
 * are compared in lower case.
 */
export const MAX_TEXT_BYTES = 512_000
export const MAX_IMAGE_BYTES = 3 * 1024 * 1024
export const MAX_RENDER_LINES = 4000

const EXTENSIONS_BY_ICON = {
  canvas: 'png jpg jpeg gif webp svg',
  code: 'ts tsx js jsx mjs cjs go py rs swift kt java c h cpp cc hpp m mm rb sh zsh bash fish css scss html vue svelte php lua zig',
  mock: 'json jsonc yaml yml toml ini plist lock env conf cfg properties',
  form: 'md mdx txt rst adoc log license',
  db: 'sql sqlite db csv tsv parquet',
}

/**
 * In a Map an extension such as `constructor` finds nothing, where a plain object would give an
 * inherited property.
 */
const ICONS = new Map(
  Object.entries(EXTENSIONS_BY_ICON).flatMap(([icon, all]) =>
    all.split(' ').map((one) => [one, icon] as const),
  ),
)

const lastSegment = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/**
 * A path that ends in a slash has an empty last segment, and is then given whole.
 */
export const baseName = (path: string): string => lastSegment(path) || path

/** In lower case. The dot at the start of a name begins no extension. */
export function fileExt(path: string): string {
  // Only the last segment counts, so the dot in `a.b/c` begins no extension.
  const name = lastSegment(path)
  const dot = name.lastIndexOf('.')
  return dot > 0 ? name.slice(dot + 1).toLowerCase() : ''
}

export function extIcon(path: string): string {
  const name = lastSegment(path).toLowerCase()
  // Comes before the extension, by which `app.test.tsx` would be plain code.
  if (/(\.test|\.spec|_test)\.[a-z]+$/.test(name)) return 'test'
  return ICONS.get(fileExt(path)) ?? (name === 'readme' ? 'form' : 'generic')
}

export const isImagePath = (path: string): boolean => ICONS.get(fileExt(path)) === 'canvas'

export const isSvgPath = (path: string): boolean => /\.svg$/i.test(path)

export function imageMime(path: string): string {
  const extension = fileExt(path)
  if (extension === 'svg') return 'image/svg+xml'
  return `image/${extension === 'jpg' ? 'jpeg' : extension}`
}

/** Looks for a NUL at the start of the text, or for many bytes there that were not UTF-8. */
export function isProbablyBinary(text: string): boolean {
  const sample = text.slice(0, 4096)
  if (sample.includes('\0')) return true
  // Splitting gives one piece more than there are marks.
  const unreadable = sample.split('\ufffd').length - 1
  return unreadable > 8 && unreadable / sample.length > 0.02
}

export function formatBytes(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  if (bytes < 1024 * 1024) return `${(bytes / 1024).toFixed(1)} KB`
  return `${(bytes / 1024 / 1024).toFixed(1)} MB`
}

export function gitStatusTone(status: string): 'pos' | 'neg' | 'warn' {
  // A letter that is not named here, such as M, gets the tone of a warning.
  if (status === 'A' || status === 'U') return 'pos'
  return status === 'D' || status === 'C' ? 'neg' : 'warn'
}
