import { bytesToBase64 } from '@corvane/core/base64'

/** For an image element, in which the file's scripts do not run and its links load nothing. */
export const svgAddress = (xml: string): string =>
  `data:image/svg+xml;base64,${bytesToBase64(new TextEncoder().encode(xml))}`
