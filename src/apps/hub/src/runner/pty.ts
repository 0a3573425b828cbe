import { readSync } from 'node:fs'
import type { ReadStream } from 'node:tty'
import { type IPty, type IPtyForkOptions, spawn } from '@lydell/node-pty'

/** More than a terminal holds back for its reader; a job that outlives its shell may write on for ever. */
const REST_MAX = 256 * 1024

/**
 * Starts a program in a pseudo-terminal whose output is read to its end. Left alone, the last of it gets lost: a
 * stream takes the hang-up for the end while the terminal, which gives a few KB at a time, still holds more; and the
 * library closes the stream shortly after the program has ended, also when its reader was paused.
 */
export function startProgram(file: string, args: string[], options: IPtyForkOptions): IPty {
  const pty = spawn(file, args, options)
  const { _socket: stream, fd } = pty as IPty & { _socket: ReadStream; fd: number }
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
  return pty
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
