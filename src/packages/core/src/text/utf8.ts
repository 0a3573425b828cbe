export function utf8ByteLength(text: string): number {
  let bytes = text.length
  // The engine passes over ASCII far faster than a loop of ours.
  const first = text.search(/[\x80-\uffff]/)
  if (first < 0) return bytes
  for (let at = first; at < text.length; at++) {
    const unit = text.charCodeAt(at)
    if (unit < 0x80) continue
    bytes += unit < 0x800 ? 1 : 2
    if ((text.codePointAt(at) ?? 0) > 0xffff) at++
  }
  return bytes
}
