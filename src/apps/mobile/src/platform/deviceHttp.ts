import { fetch as expoFetch } from 'expo/fetch'
import { abortError } from './aborted'
import { createPace } from './slices'
import { transferMs } from './transferMs'

/**
 * The device's HTTP client, for `http` alone: the web's fetch, with cookies, abort signals and bodies that are read
 * as they arrive. The package's client hands over a body that was cut off as if it were whole, and names a broken
 * stream in words of its own.
 */
export const deviceHttp: typeof fetch = async (input, init) => {
  const limit = isEventStream(init) ? null : silenceLimit(init?.signal)
  const inTime = <T>(work: Promise<T>, bytes = 0) =>
    rejectAsAborted(limit ? limit.hold(work, bytes) : work, init?.signal)
  // The phone's promises fail on a `finally` without a function.
  const end = () => limit?.end()
  const sent = (expoFetch as unknown as typeof fetch)(input, limit ? { ...init, signal: limit.signal } : init)
  const response = await inTime(sent, sentSize(init?.body)).catch((failure) => {
    end()
    throw failure
  })
  const size = promisedSize(response, init?.method)
  if (response.body) watchReads(response.body, inTime)
  const { text, arrayBuffer } =
    size === null ? streamReaders(response) : checkedReaders(response, size, inTime)
  // `json`, `bytes` and `blob` read through these two.
  return Object.assign(response, {
    text: () => rejectAsAborted(text(), init?.signal).finally(end),
    arrayBuffer: () => rejectAsAborted(arrayBuffer(), init?.signal).finally(end),
  })
}

/** How long the other side may say nothing. For a machine, the service itself gives up after two minutes. */
const SILENCE_LIMIT_MS = 150_000

type InTime = <T>(work: Promise<T>, bytes?: number) => Promise<T>

/** Near enough: what the app sends is a text or bytes. */
const sentSize = (body?: BodyInit | null) =>
  typeof body === 'string' ? body.length : ArrayBuffer.isView(body) ? body.byteLength : 0

/** It may begin with its first event, and pause for as long as nothing happens. */
const isEventStream = ({ headers }: RequestInit = {}) =>
  new Headers(headers).get('accept') === 'text/event-stream'

/** The device's client would wait for ever: a poll would never ask again, and a button stay disabled. */
function silenceLimit(caller?: AbortSignal | null) {
  const stop = new AbortController()
  const abort = () => stop.abort()
  if (caller?.aborted) abort()
  caller?.addEventListener('abort', abort)
  return {
    signal: stop.signal,
    hold<T>(work: Promise<T>, bytes: number): Promise<T> {
      return new Promise((resolve, reject) => {
        const giveUp = () => {
          reject(new TypeError('Network request failed: no answer came'))
          abort()
        }
        const timer = setTimeout(giveUp, SILENCE_LIMIT_MS + transferMs(bytes))
        work.then(resolve, reject).finally(() => clearTimeout(timer))
      })
    },
    /** The caller can cancel the body too, until it is read. */
    end: () => caller?.removeEventListener('abort', abort),
  }
}

/** The device's client gives a cancelled request back as any other failure, or with half its body. */
function rejectAsAborted<T>(work: Promise<T>, signal?: AbortSignal | null): Promise<T> {
  return work.finally(() => {
    if (signal?.aborted) throw abortError()
  })
}

const cutOff = (cause?: unknown) => new TypeError('Network request failed: the answer was cut off', { cause })

/**
 * Lets a stream that breaks or stands still fail as any lost network does, for whoever reads it: the device says only
 * "Connection reset" and the like.
 */
function watchReads(body: ReadableStream<Uint8Array>, inTime: InTime): void {
  const getReader = body.getReader.bind(body) as () => ReadableStreamDefaultReader<Uint8Array>
  const openReader = () => {
    const reader = getReader()
    const read = reader.read.bind(reader)
    return Object.assign(reader, {
      read: () => inTime(read().catch((cause) => Promise.reject(cutOff(cause)))),
    })
  }
  Object.assign(body, { getReader: openReader })
}

/** The size in bytes that the body must have, where the headers tell it. */
function promisedSize({ status, headers }: Response, method = 'GET'): number | null {
  if (method.toUpperCase() === 'HEAD' || status === 204 || status === 304) return 0
  const size = headers.get('content-length')
  return size && /^\d+$/.test(size) && !headers.has('content-encoding') ? Number(size) : null
}

type BodyReaders = Pick<Response, 'text' | 'arrayBuffer'>

/** The device decodes much faster than a script, so its readers are used wherever their result can be checked. */
function checkedReaders(response: Response, size: number, inTime: InTime): BodyReaders {
  const text = response.text.bind(response)
  const arrayBuffer = response.arrayBuffer.bind(response)
  return {
    async text() {
      const body = await inTime(text(), size)
      if (!(await fillsBytes(body, size))) throw cutOff()
      return body
    },
    async arrayBuffer() {
      const body = await inTime(arrayBuffer(), size)
      if (body.byteLength < size) throw cutOff()
      return body
    },
  }
}

/** How much is decoded at a time. The phone's engine takes some 4 ms for so much Russian text. */
const STEP = 16_384

async function fillsBytes(text: string, size: number): Promise<boolean> {
  // A character takes at least one byte, so most texts need no look.
  let missing = size - text.length
  const encoder = new TextEncoder()
  const pace = createPace()
  for (let at = 0, end = 0; at < text.length && missing > 0; at = end) {
    // Two halves of one character would count for more than the whole.
    end = at + STEP + Number(/[\ud800-\udbff]/.test(text.charAt(at + STEP - 1)))
    const part = text.slice(at, end)
    missing -= encoder.encode(part).length - part.length
    await pace()
  }
  return missing <= 0
}

/** Without a told size, only reading the stream shows whether the connection broke. */
const streamReaders = (response: Response): BodyReaders => ({
  async text() {
    const decoder = new TextDecoder()
    const pace = createPace()
    let text = ''
    for await (const piece of piecesOf(response)) {
      for (let at = 0; at < piece.length; at += STEP) {
        const part = decoder.decode(piece.subarray(at, at + STEP), { stream: true })
        // Some engines keep a text in the thousands of pieces that it was put together from, until a letter is read.
        part.charCodeAt(0)
        text += part
        await pace()
      }
    }
    // Whoever gets a long text parses it at once, which takes a slice of its own.
    if (text.length > STEP) await pace(true)
    return text + decoder.decode()
  },
  async arrayBuffer() {
    const pieces: Uint8Array[] = []
    for await (const piece of piecesOf(response)) pieces.push(piece)
    const whole = new Uint8Array(pieces.reduce((sum, { length }) => sum + length, 0))
    let at = 0
    for (const piece of pieces) {
      whole.set(piece, at)
      at += piece.length
    }
    return whole.buffer
  },
})

async function* piecesOf({ body }: Response): AsyncGenerator<Uint8Array> {
  const reader = body?.getReader()
  for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) yield piece.value
}
