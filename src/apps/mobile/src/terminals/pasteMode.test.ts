/*
 * Feeds each sample of output to a new PasteMode in frames of every size, from one byte to the
 * whole, and expects the same mode each time.
 */
import { PasteMode } from './pasteMode'

const ON = '\x1b[?2004h'
const OFF = '\x1b[?2004l'
/**
 * 110 bytes with ten question marks, more than the 48 bytes kept between frames.
 */
const FILLER = 'why? \x1b[?25l'.repeat(10)

test.each([
  ['a plain prompt', '$ ', false],
  ['a prompt that asks for it', `${FILLER}${ON}$ ${FILLER}`, true],
  ['a command that runs', `${ON}$ dash\r\n${OFF}${FILLER}`, false],
  ['the next prompt', `${OFF}done\r\n${ON}$ `, true],
  ['several modes at once', '\x1b[?1;2004;25h', true],
  ['look-alikes', '[?2004h \x1b[?12004h \x1b[2004h', false],
])('the mode is known after %s, wherever the frames are cut', (_, output, isOn) => {
  const bytes = new TextEncoder().encode(output)
  for (let size = 1; size <= bytes.length; size += 1) {
    const mode = new PasteMode()
    for (let at = 0; at < bytes.length; at += size) mode.read(bytes.subarray(at, at + size))
    expect([size, mode.isOn]).toEqual([size, isOn])
  }
})
