// biome-ignore-start lint/suspicious/noControlCharactersInRegex: terminal sequences are made of them
const SEQUENCE = /\x1b(?:\[[\d;:?<=>!]*[ -/]*[@-~]|\][^\x07\x1b]*(?:\x07|\x1b\\)?|[()*+].|[^[\]()*+])/g
const UNFINISHED = /\x1b(?:\[[\d;:?<=>!]*[ -/]*|\][^\x07\x1b]{0,400}|[()*+])?$/
const CONTROLS = /[\x00-\x08\x0b-\x1f\x7f]/g
// biome-ignore-end lint/suspicious/noControlCharactersInRegex: terminal sequences are made of them

/** Terminal output as text alone. */
export function plainText(output: string): string {
  return output.replace(SEQUENCE, '').replace(CONTROLS, '')
}

/** How much of the output can be sent on: a sequence that is cut in two would show up as text. */
export function wholeLength(output: string): number {
  const tail = output.slice(-512)
  const at = tail.search(UNFINISHED)
  return at < 0 ? output.length : output.length - tail.length + at
}
