import { runWithoutJit } from '../withoutJit.mjs'

/** How fast the bytes of a terminal become text, beside a terminal emulator that gets the same. */
export default () => runWithoutJit('terminalWork.mjs')
