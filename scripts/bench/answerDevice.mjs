// Takes the place of the phone's HTTP client, and of its decoder, which is a script there.
import { TextDecoder } from '../../node_modules/expo/src/winter/TextDecoder.ts'

globalThis.TextDecoder = TextDecoder
// Node's own class needs WebAssembly, which goes with the JIT.
globalThis.FormData = class {}

const SEGMENT_BYTES = 8192
let bytes = new Uint8Array()

/** Sets the body that every request gets from now on. No answer tells its length. */
export function answerWith(text) {
  bytes = Buffer.from(text)
}

export async function fetch() {
  let at = 0
  const read = async () => {
    const value = at < bytes.length ? bytes.subarray(at, at + SEGMENT_BYTES) : undefined
    at += SEGMENT_BYTES
    return { done: !value, value }
  }
  return {
    ok: true,
    status: 200,
    statusText: '',
    headers: new Headers(),
    body: { getReader: () => ({ read }) },
    text: null,
    arrayBuffer: null,
  }
}

export const AppState = { currentState: 'active', addEventListener: () => ({ remove() {} }) }
