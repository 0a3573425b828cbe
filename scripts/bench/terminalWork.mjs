// Run by measures/terminal.mjs; prints its rows as JSON.
import headless from '@xterm/headless'
// The phone's decoder is a script.
import { TextDecoder } from '../../node_modules/expo/src/winter/TextDecoder.ts'
import { OutputBlocks } from '../../src/apps/mobile/src/terminals/outputBlocks.ts'
import { processorMs } from '../../src/packages/core/src/processorMs.ts'
import { aimed } from './aim.mjs'

globalThis.TextDecoder = TextDecoder

const MB = 1024 * 1024
const LOG_MB = 10
const FRAME_BYTES_MAX = 64 * 1024

function randomNumbers(seed) {
  let state = seed
  return (below) => {
    state = (state * 48271) % 0x7fffffff
    return state % below
  }
}

const LINES = [
  (n) =>
    `\x1b[90m${String(n).padStart(6)}\x1b[0m \x1b[36mкасса:сборка\x1b[0m src/menu/${n % 97}.js \x1b[32mготово\x1b[0m за ${n % 800} мс`,
  (n) =>
    `\x1b[1m\x1b[33mпредупреждение\x1b[39m\x1b[22m: блюдо «чай № ${n % 50}» не используется (строка ${n % 400})`,
  (n) => `  at render (/home/me/shop/src/print/receipt.js:${n % 900}:${n % 80})`,
  (n) =>
    `\x1b[2K\x1b[1G\x1b[32m✔\x1b[0m [${n % 1000}/1000] Compiling orders/${n % 31}.js … \x1b[2m${n % 9}.${n % 10}s\x1b[22m`,
  (n) => `npm http fetch GET 200 https://registry.example/tea-${n % 300} ${n % 900}ms (cache hit)`,
]

/** A build log of whole megabytes, the same at each run, cut into frames anywhere. */
function makeFrames() {
  const below = randomNumbers(20261226)
  const log = Buffer.alloc(LOG_MB * MB)
  for (let size = 0, n = 0; size < log.length; n += 1)
    size += log.write(`${LINES[below(LINES.length)](n)}\r\n`, size)
  const frames = []
  for (let at = 0; at < log.length; at += frames.at(-1).length)
    frames.push(new Uint8Array(log.subarray(at, at + 1 + below(FRAME_BYTES_MAX))))
  return frames
}

/** The frames that hold one megabyte of the log. */
function megabyteFrom(frames, start) {
  let at = 0
  return frames.filter((frame) => {
    at += frame.length
    return at > start && at <= start + MB
  })
}

const sizeOf = (frames) => frames.reduce((sum, frame) => sum + frame.length, 0) / MB

async function speedOf(frames, write) {
  const start = processorMs()
  await write(frames)
  return sizeOf(frames) / ((processorMs() - start) / 1000)
}

/** Takes the text to draw after every frame, which is more often than any screen does. */
function readAll(output) {
  return (frames) => {
    for (const frame of frames) {
      output.write(frame)
      output.draw()
    }
  }
}

/** Writes as fast as the emulator takes it: it wants some megabytes to work on, and not all of them at once. */
function emulateAll(terminal) {
  return async (frames) => {
    const batch = Math.ceil(frames.length / 10)
    for (let from = 0; from < frames.length; from += batch) {
      const written = frames
        .slice(from, from + batch)
        .map((frame) => new Promise((done) => terminal.write(frame, done)))
      await written.at(-1)
    }
  }
}

const best = (speeds) => Math.max(...speeds)

const frames = makeFrames()
const read = []
const emulated = []
const first = []
const last = []
for (let round = 0; round < 3; round += 1) {
  const output = new OutputBlocks()
  const readText = readAll(output)
  const before = megabyteFrom(frames, 0)
  const after = megabyteFrom(frames, (LOG_MB - 1) * MB)
  first.push(await speedOf(before, readText))
  read.push(await speedOf(frames, readText))
  last.push(await speedOf(after, readText))
  const emulator = new headless.Terminal({ cols: 80, rows: 24, allowProposedApi: true })
  emulated.push(await speedOf(frames, emulateAll(emulator)))
  emulator.dispose()
}
const speed = (speeds, atLeast, note) => aimed(best(speeds), { atLeast, unit: 'MB/s', digits: 1 }, note)
console.log(
  JSON.stringify([
    [
      `Terminal output to the text to draw, without a JIT`,
      ...speed(
        read,
        best(emulated),
        `that of @xterm/headless, which also keeps colours and a grid; ${LOG_MB} MB of build logs`,
      ),
    ],
    // Two measurements of the same differ by some hundredths.
    ['… the last megabyte', ...speed(last, 0.9 * best(first), `the first one: ${best(first).toFixed(1)}`)],
  ]),
)
