import { dataAddress } from '@corvane/core/fileAddress'

/** For an image element, in which the file's scripts do not run and its links load nothing. */
export const svgAddress = (xml: string): string => dataAddress('image/svg+xml', new TextEncoder().encode(xml))
