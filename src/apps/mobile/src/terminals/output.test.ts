/*
 * Checks that terminal output survives being cut into frames at any byte, and that drawing it
 * stays cheap. Some tests feed bytes to the reader alone; others go through the blocks, which take
 * the reader's text at each draw. Expected text comes from stripping the uncut output in one go.
 */
import { OutputBlocks } from './outputBlocks'
import { OutputReader } from './outputReader'
import { appendScrollback, stripAnsi } from './text'

/**
 * A plain array and not a Buffer, whose slice would share memory where the reader counts on a
 * copy.
 */
const bytesOf = (text: string): Uint8Array => new Uint8Array(Buffer.from(text))

/**
 * The same seed gives the same numbers, so a failing round can be repeated. The seed must not be
 * 0, which would stay 0 for ever.
 */
function randomNumbers(seed: number) {
  let state = seed
  return (below: number) => {
    state = (state * 48271) % 0x7fffffff
    return state % below
  }
}

/**
 * Each draw without new output brings up to six older blocks, so the loop comes to an end.
 */
const drawnText = (output: OutputBlocks) => {
  let drawn = output.draw()
  while (!drawn.isWhole) drawn = output.draw()
  return drawn.blocks.map(({ text }) => text).join('')
}

test('output reads the same wherever its frames are cut and however often it is drawn', () => {
  const pieces = [
    'собрано 12 модулей\r\n',
    '\x1b[1;32m✓\x1b[0m ',
    '\x1b]0;сборка\x07',
    '\x1b]8;;https://shop.example/\x1b\\ссылка',
    '😀',
    '\n',
    'y\n'.repeat(300),
    `${'x'.repeat(900)} `,
    '\x1b(B',
    '\x1b',
  ]
  for (let seed = 1; seed <= 60; seed += 1) {
    const below = randomNumbers(seed * 7919)
    const text = Array.from({ length: 20 + below(300) }, () => pieces[below(pieces.length)]).join('')
    // The full stop matters when the last piece is a lone escape: at the very end that byte would
    // be held back as unfinished.
    const bytes = bytesOf(`${text}.`)
    const output = new OutputBlocks()
    const largest = [3, 200, 5000, 90_000][seed % 4]!
    for (let at = 0; at < bytes.length; ) {
      const end = at + 1 + below(largest)
      output.write(bytes.subarray(at, end))
      if (below(3) === 0) output.draw()
      at = end
    }
    const expected = appendScrollback('', stripAnsi(`${text}.`))
    expect(drawnText(output) === expected).toBe(true)
    expect(output.text === expected).toBe(true)
  }
})

test('a flood that nobody draws is read from its end', () => {
  // The title holds a line feed, so a start just after a line feed may lie inside a sequence, and
  // the reader has to step back to its escape.
  const line = (n: number) => `\x1b[32m${n}\x1b[0m \x1b]0;first\n${n}\x07готово\n`
  const lines = Array.from({ length: 120_000 }, (_, n) => line(n)).join('')
  const bytes = bytesOf(lines)
  const reader = new OutputReader()
  for (let at = 0; at < bytes.length; at += 60_001) reader.write(bytes.subarray(at, at + 60_001))
  expect(reader.take().text.slice(-40_000) === stripAnsi(lines).slice(-40_000)).toBe(true)

  // Colours alone show nothing, so that the text before them is still the end.
  reader.write(bytesOf(`above\n${'\x1b[0m\n\x1b[A'.repeat(5000)}${'\x1b[0m'.repeat(200_000)}`))
  // The first two attempts, 131,072 and 524,288 bytes from the end, find only colours and no text.
  // The third covers all 840,006 bytes and reaches the text.
  expect(reader.take().text).toBe(`above\n${'\n'.repeat(5000)}`)
})

test('an unfinished sequence waits for its end, but not for ever', () => {
  const reader = new OutputReader()
  const read = (text: string) => {
    reader.write(bytesOf(text))
    return reader.take().text
  }
  expect(read('a\x1b[3')).toBe('a')
  expect(read('1mb\x1b]0;ti')).toBe('b')
  expect(read('tle\x1b')).toBe('')
  expect(read('\\c')).toBe('c')
  // These 405 bytes exceed the 300 that may be held, so nothing waits and the next frame is read
  // as ordinary text.
  expect(read(`\x1b]52;${'x'.repeat(400)}`)).toBe('')
  expect(read('xx')).toBe('xx')
})

test('a reset clears what was shown, so that repeated output stands there once', () => {
  const output = new OutputBlocks()
  output.write(bytesOf('$ ls\nmenu.js\n'))
  output.draw()
  output.write(bytesOf('lost\x1b'))
  output.write(bytesOf('c$ ls\nmenu.js\n$ '))
  expect(drawnText(output)).toBe('$ ls\nmenu.js\n$ ')
})

test('a redraw changes few blocks, whatever has come', () => {
  const output = new OutputBlocks()
  let known = new Set<unknown>()
  const draw = () => {
    const { blocks, isWhole } = output.draw()
    const changed = blocks.filter((block) => !known.has(block))
    known = new Set(blocks)
    return { changed, isWhole, blocks }
  }
  for (let line = 0; line < 400; line += 1) {
    output.write(bytesOf(`line ${line}\n`))
    expect(draw().changed).toHaveLength(1)
  }
  // A block takes 99 of these lines, as the text after the last line feed counts as one more, so
  // 400 lines make five blocks.
  expect(known.size).toBeLessThan(6)

  output.write(bytesOf('y\n'.repeat(500_000)))
  const first = draw()
  expect(first).toMatchObject({ isWhole: false, blocks: { length: 2 } })
  let redraws = 1
  for (let step = first; !step.isWhole; redraws += 1) {
    step = draw()
    expect(step.changed.length).toBeLessThan(7)
    for (const { text } of step.changed) expect(text.length).toBeLessThan(8001)
  }
  // The 40,000 characters kept make about 200 blocks of 198 each; at six a redraw that takes about
  // 34.
  expect(redraws).toBeLessThan(40)

  // A line without an end, as a progress bar draws it.
  for (let step = 0; step < 200; step += 1) {
    output.write(bytesOf(`${'#'.repeat(300)}\r`))
    for (const { text } of draw().changed) expect(text.length).toBeLessThan(8001)
  }
  expect(drawnText(output)).toBe('#'.repeat(40_000))
})

test('nothing is drawn anew for output that shows nothing', () => {
  const output = new OutputBlocks()
  output.write(bytesOf('a'))
  const { blocks } = output.draw()
  output.write(bytesOf('\x1b[2J\x1b[1;1H'))
  // The very same array, not an equal one.
  expect(output.draw().blocks).toBe(blocks)
})
