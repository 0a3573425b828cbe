import { Picture } from './Picture'
import { svgAddress } from './svgAddress'

/** As an image, never as part of the page: there the file's scripts would run with the person's session. */
export function SvgPicture({ xml, label }: { xml: string; label: string }) {
  return <Picture uri={svgAddress(xml)} label={label} />
}
