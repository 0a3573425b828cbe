import { readSync, writeSync } from 'node:fs'
import type { ReadStream } from 'node:tty'
import { type IPty, type IPtyForkOptions, spawn } from '@lydell/node-pty'

/** How much is still read when a program has ended. A terminal holds less, but a job that was left may write on. */
const REST_MAX = 256 * 1024
/** How much input waits for a program that does not read. That is more than anyone pastes; the rest is lost. */
const INPUT_MAX = 16 * 1024 * 1024
const RETRY_MIN_MS = 2
const RETRY_MAX_MS = 200

/**
 * Starts a program in a pseudo-terminal whose output is read to its end. Left alone, the last of it gets lost: a
 * stream takes the hang-up for the end while the terminal, which gives a few KB at a time, still holds more; and the
 * library closes the stream shortly after the program has ended, also when its reader was paused.
 */
export function startProgram(file: string, args: string[], options: IPtyForkOptions): IPty {
  const pty = spawn(file, args, options)
  const { _socket: stream, fd } = pty as IPty & { _socket: ReadStream; fd: number }
  // The library throws a fault of the terminal, where nothing could catch it, unless somebody else listens too.
  stream.on('error', () => {})
  const push = stream.push.bind(stream)
  const destroy = stream.destroy.bind(stream)
  let isRead = false
  const readRest = () => {
    if (isRead) return
    isRead = true
    const rest = restOf(fd)
    if (rest.length) push(rest)
  }
  stream.push = (chunk, encoding) => {
    if (chunk === null) readRest()
    return push(chunk, encoding)
  }
  stream.destroy = (error) => {
    readRest()
    while (stream.read() !== null);
    return destroy(error)
  }
  pty.write = makeWriter(fd, stream)
  return pty
}

/**
 * Writes what a terminal takes, and the rest as soon as it takes more. The library's own way waits until the program
 * has read everything, and nothing else runs meanwhile: for ever, when the program in turn waits for its output to be
 * read.
 */
function makeWriter(fd: number, stream: ReadStream): IPty['write'] {
  let waiting: Buffer[] = []
  let size = 0
  let pause = RETRY_MIN_MS
  let timer: NodeJS.Timeout | null = null
  const pass = () => {
    timer = null
    try {
      // The number of a closed terminal may already belong to another file.
      while (waiting[0] && !stream.destroyed) {
        const written = writeSync(fd, waiting[0])
        size -= written
        pause = RETRY_MIN_MS
        if (written < waiting[0].length) waiting[0] = waiting[0].subarray(written)
        else waiting.shift()
      }
    } catch (failure) {
      if ((failure as NodeJS.ErrnoException).code === 'EAGAIN') {
        timer = setTimeout(pass, pause)
        pause = Math.min(RETRY_MAX_MS, pause * 2)
        return
      }
      // The program has ended.
      waiting = []
      size = 0
    }
  }
  return (data) => {
    const bytes = Buffer.from(data)
    if (bytes.length === 0 || size + bytes.length > INPUT_MAX) return
    waiting.push(bytes)
    size += bytes.length
    if (!timer) pass()
  }
}

function restOf(fd: number): Buffer {
  const bytes = Buffer.alloc(REST_MAX)
  let size = 0
  try {
    for (let more = 1; more > 0; size += more) more = readSync(fd, bytes, size, REST_MAX - size, null)
  } catch {
    // The terminal is empty.
  }
  return bytes.subarray(0, size)
}
