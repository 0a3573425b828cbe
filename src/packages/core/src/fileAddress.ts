import { bytesToBase64 } from './text/base64'

/** A page, or what a browser may draw as one: an SVG, or any other XML. */
const MAY_HOLD_SCRIPTS = /html|xml|xsl/
/** What a browser shows or plays, and never takes for a page. */
const IS_SHOWN = /^(image|audio|video)\/|^text\/plain$|^application\/(pdf|json)$/

export const dataAddress = (type: string, bytes: Uint8Array): string =>
  `data:${type};base64,${bytesToBase64(bytes)}`

/** The same bytes as a file that a browser saves, and never opens. */
export const forSaving = (bytes: Blob): Blob => bytes.slice(0, bytes.size, 'application/octet-stream')

/**
 * An address under which this page can show bytes from outside; whoever has shown them revokes it. An object address
 * belongs to the page's own origin: opened in a tab of its own, a page or an SVG would run its scripts with the
 * person's session. Those get a data address, which has no origin.
 */
export async function fileAddress(bytes: Blob): Promise<string> {
  const type = bytes.type.split(';', 1)[0]!.trim().toLowerCase()
  if (MAY_HOLD_SCRIPTS.test(type)) return dataAddress(type, new Uint8Array(await bytes.arrayBuffer()))
  return URL.createObjectURL(IS_SHOWN.test(type) ? bytes : forSaving(bytes))
}
