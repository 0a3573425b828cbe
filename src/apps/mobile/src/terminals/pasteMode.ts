/* biome-ignore-all lint/suspicious/noControlCharactersInRegex: terminal output is made of them */

const QUESTION_MARK = 0x3f
const BRACKETED_PASTE = '2004'
/** Switches private modes on (h) or off (l), several at once. */
const MODE_SWITCH = /^\x1b\[\?([\d;]*)([hl])/
const SWITCH_BYTES_MAX = 48

/**
 * Follows whether the program in a terminal has asked for bracketed paste. One that has not takes each line feed
 * of a paste for Enter.
 */
export class PasteMode {
  isOn = false
  /** The end of the output so far: a switch may begin there and end in the next frame. */
  private tail = new Uint8Array(0)

  read(frame: Uint8Array): void {
    const seam = Uint8Array.of(...this.tail, ...frame.subarray(0, SWITCH_BYTES_MAX))
    this.isOn = lastSwitch(frame) ?? lastSwitch(seam) ?? this.isOn
    this.tail = (frame.length < SWITCH_BYTES_MAX ? seam : frame).slice(-SWITCH_BYTES_MAX)
  }
}

/** Goes from one question mark to the next, which are rare even in a flood of coloured text. */
function lastSwitch(bytes: Uint8Array): boolean | null {
  for (let at = bytes.lastIndexOf(QUESTION_MARK); at >= 2; at = bytes.lastIndexOf(QUESTION_MARK, at - 1)) {
    if (bytes[at - 2] !== 0x1b) continue
    const sequence = String.fromCharCode(...bytes.subarray(at - 2, at - 2 + SWITCH_BYTES_MAX))
    const [, modes, action] = MODE_SWITCH.exec(sequence) ?? []
    if (modes?.split(';').includes(BRACKETED_PASTE)) return action === 'h'
  }
  return null
}
