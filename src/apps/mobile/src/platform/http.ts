import { fetch as deviceFetch } from 'expo/fetch'

/**
 * The HTTP client: the web's fetch, with cookies, abort signals and bodies that are read as they arrive. Every
 * request of the app goes through here, because the device's own client hands over a body that was cut off as if
 * it were whole.
 */
export const http: typeof fetch = async (input, init) => {
  const orAborted = <T>(work: Promise<T>) => rejectAsAborted(work, init?.signal)
  const response = await orAborted((deviceFetch as unknown as typeof fetch)(input, init))
  const { text, arrayBuffer } = wholeBodyOf(response, init?.method)
  // `json`, `bytes` and `blob` read through these two.
  return Object.assign(response, {
    text: () => orAborted(text()),
    arrayBuffer: () => orAborted(arrayBuffer()),
  })
}

/** The device's client gives a cancelled request back as any other failure, or with half its body. */
function rejectAsAborted<T>(work: Promise<T>, signal?: AbortSignal | null): Promise<T> {
  return work.finally(() => {
    if (signal?.aborted) throw new DOMException('The operation was aborted.', 'AbortError')
  })
}

const cutOff = (cause?: unknown) => new TypeError('Network request failed: the answer was cut off', { cause })

/** The size in bytes that the body must have, where the headers tell it. */
function promisedSize({ status, headers }: Response, method = 'GET'): number | null {
  if (method.toUpperCase() === 'HEAD' || status === 204 || status === 304) return 0
  const size = headers.get('content-length')
  return size && /^\d+$/.test(size) && !headers.has('content-encoding') ? Number(size) : null
}

function wholeBodyOf(response: Response, method?: string): Pick<Response, 'text' | 'arrayBuffer'> {
  const size = promisedSize(response, method)
  if (size === null) {
    return {
      text: async () => new TextDecoder().decode(await readStream(response)),
      arrayBuffer: async () => (await readStream(response)).buffer,
    }
  }
  // The device decodes much faster than a script, so its readers are used wherever their result can be checked.
  const text = response.text.bind(response)
  const arrayBuffer = response.arrayBuffer.bind(response)
  const checked = <T>(body: T, bytes: number) => (bytes < size ? Promise.reject(cutOff()) : body)
  return {
    text: () => text().then((body) => checked(body, new TextEncoder().encode(body).length)),
    arrayBuffer: () => arrayBuffer().then((body) => checked(body, body.byteLength)),
  }
}

/** Only the stream tells of a broken connection, and only of one that breaks after reading has begun. */
async function readStream({ body }: Response): Promise<Uint8Array<ArrayBuffer>> {
  const pieces: Uint8Array[] = []
  const reader = body?.getReader()
  while (reader) {
    const { done, value } = await reader.read().catch((cause) => Promise.reject(cutOff(cause)))
    if (done) break
    pieces.push(value)
  }
  const whole = new Uint8Array(pieces.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const piece of pieces) {
    whole.set(piece, at)
    at += piece.length
  }
  return whole
}
