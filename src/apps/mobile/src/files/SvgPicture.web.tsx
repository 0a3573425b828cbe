import { bytesToBase64 } from '@corvane/core/base64'
import { Picture } from './Picture'

/** As an image, never as part of the page: there the file's scripts would run with the person's session. */
export function SvgPicture({ xml, label }: { xml: string; label: string }) {
  return (
    <Picture
      uri={`data:image/svg+xml;base64,${bytesToBase64(new TextEncoder().encode(xml))}`}
      label={label}
    />
  )
}
