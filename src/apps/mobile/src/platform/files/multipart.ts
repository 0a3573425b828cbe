/** A text, or a file with its name, its media type and its bytes. */
export type FormPart = string | { name: string; mime: string; bytes: Uint8Array }

/** Escaped as browsers do it; all other characters go as they are. */
const quoted = (name: string) => `"${name.replace(/["\r\n]/g, (character) => encodeURIComponent(character))}"`

/** The app that gives a file also names its type. A line break in it would begin a header of that app's own. */
const safeType = (mime: string) => (/^[ -~]+$/.test(mime) ? mime : 'application/octet-stream')

/** A form as a browser sends it. The device's own encoder sends "price list.pdf" as "price%20list.pdf". */
export function multipart(
  fields: Record<string, FormPart>,
  boundary: string,
): { body: Uint8Array<ArrayBuffer>; headers: Record<string, string> } {
  const encoder = new TextEncoder()
  const pieces = Object.entries(fields).flatMap(([field, part]) => {
    const head = `--${boundary}\r\nContent-Disposition: form-data; name=${quoted(field)}`
    const [start, content] =
      typeof part === 'string'
        ? [head, encoder.encode(part)]
        : [`${head}; filename=${quoted(part.name)}\r\nContent-Type: ${safeType(part.mime)}`, part.bytes]
    return [encoder.encode(`${start}\r\n\r\n`), content, encoder.encode('\r\n')]
  })
  pieces.push(encoder.encode(`--${boundary}--\r\n`))

  const body = new Uint8Array(pieces.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const piece of pieces) {
    body.set(piece, at)
    at += piece.length
  }
  return { body, headers: { 'content-type': `multipart/form-data; boundary=${boundary}` } }
}
