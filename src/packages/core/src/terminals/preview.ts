/* biome-ignore-all lint/suspicious/noControlCharactersInRegex: terminal output is made of them */

// A sequence with parameters and a letter, a character set choice, or any other escaped character.
const ESCAPES = /\x1b(?:\[[\d;?]*[A-Za-z]|[()*+][A-Za-z\d]|.)/g
// Output that begins in the middle of a sequence has lost its escape character.
const CUT_ESCAPE = /^\[[\d;?]*[A-Za-z]/
// Spinners are drawn with braille patterns.
const CONTROLS_AND_SPINNERS = /[\x00-\x1f\x7f\u2800-\u28ff]/g

/** The last output of a terminal as one readable line, or undefined when it says nothing. */
export function cleanPreview(output: unknown): string | undefined {
  if (typeof output !== 'string') return undefined
  const line = output
    .replace(ESCAPES, '')
    .replace(CUT_ESCAPE, '')
    .replace(CONTROLS_AND_SPINNERS, ' ')
    .replace(/\s+/g, ' ')
    .trim()
  return (line.match(/[\p{L}\p{N}]/gu)?.length ?? 0) >= 3 ? line : undefined
}

// What a terminal sends by itself. No alternative can begin like another or run past its own end, so that a long
// paste is told apart in one pass.
const REPORTS = new RegExp(
  `^(?:${[
    /\x1b\[[?>=]?[\d;]*[Rcnt]/, // position, attributes, status, window
    /\x1b\[[IO]/, // focus
    /\x1b\[<[\d;]+[Mm]/, // mouse
    /\x1b\[M[\s\S]{3}/, // mouse, short form
    /\x1b\](?:(?!\x07|\x1b\\)[\s\S])*(?:\x07|\x1b\\)/, // answers to operating system commands
    /\x1bP(?:(?!\x1b\\)[\s\S])*\x1b\\/, // answers to device control strings
  ]
    .map((report) => report.source)
    .join('|')})+$`,
)

/** Whether the input is nothing but reports of the terminal itself, so that no person has typed. */
export function termInputIsReport(text: string): boolean {
  return REPORTS.test(text)
}
