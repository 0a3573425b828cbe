/*
 * Draws speech as a string of signs and folds it through `turnStep`, so that each case shows its
 * timing: twelve quiet signs are 1200 ms, just over the 1150 ms that end a turn, and eleven are
 * just under. The same pictures feed `intonationOf`. The remaining tests hold the text helpers to
 * exact results, and one to a time limit.
 */
import { processorMs } from '@corvane/core/processorMs'
import { countWords, intonationOf } from './intonation'
import { speakable, takeSentences } from './sentences'
import { meteringToLevel, turnHasSpeech, turnStart, turnStep } from './turnDetection'

/** One sample each 100 ms: "#" is loud, "~" between the thresholds, "." quiet. */
const samplesOf = (picture: string) =>
  [...picture].map((sign, place) => ({ at: (place + 1) * 100, level: { '#': 0.2, '~': 0.04 }[sign] ?? 0.01 }))
const quiet = (samples: number) => '.'.repeat(samples)

// In the first case the loud run reaches 200 ms at 400, so `speechAt` is 200. The cough has 300 of
// the 320 ms needed and starts the wait anew. In the last case speech begins on the very sample
// that would time out, and speech wins.
test.each([
  ['a phrase and a pause', `..####${quiet(12)}`, { phase: 'done', ended: 'silence', speechAt: 200 }, true],
  ['a pause that is too short', `####${quiet(11)}`, { phase: 'speech' }, false],
  ['a cough', `###${quiet(12)}`, { phase: 'waiting', loudMs: 0, speechAt: null, startedAt: 0 }, false],
  ['a murmur before speech', '#~#~#~', { phase: 'waiting' }, false],
  ['a murmur within speech', `##${quiet(11)}~~${quiet(11)}`, { phase: 'speech', loudMs: 400 }, false],
  ['silence', quiet(300), { phase: 'done', ended: 'timeout' }, false],
  ['talk without a pause', '#'.repeat(300), { phase: 'done', ended: 'timeout' }, true],
  ['speech that starts at the limit', `${quiet(298)}##`, { phase: 'speech' }, false],
])('%s', (_, picture, expected, hasSpeech) => {
  const state = samplesOf(picture).reduce(
    (before, { level, at }) => turnStep(before, level, at),
    turnStart(0),
  )
  expect(state).toMatchObject(expected)
  expect(turnHasSpeech(state)).toBe(hasSpeech)
})

test('a late sample counts for 250 ms, and a clock that goes back for nothing', () => {
  expect([5000, -5000].map((at) => turnStep(turnStart(0), 1, at).loudMs)).toEqual([250, 0])
})

test('metering becomes a level', () => {
  expect([3, -20, null, Number.NaN].map(meteringToLevel)).toEqual([1, 0.1, 0, 0])
})

// The first span runs from the first loud sample at 300 to the last murmur at 600: two words in
// 0.3 s are 6.7 a second. A span of 0 ms must give 0 words a second, not infinity.
test.each([
  [
    '~.##.~..',
    { durationMs: 300, meanLevel: 0.113, peakLevel: 0.2, wordsPerSecond: 6.7, pauseBeforeMs: 300 },
  ],
  ['.#.', { durationMs: 0, meanLevel: 0.2, peakLevel: 0.2, wordsPerSecond: 0, pauseBeforeMs: 200 }],
  ['.~.', { durationMs: 0, meanLevel: 0, peakLevel: 0.04, wordsPerSecond: 0, pauseBeforeMs: 0 }],
])('the intonation of %s', (picture, intonation) =>
  expect(intonationOf(samplesOf(picture), 'two words', 0)).toEqual(intonation),
)

test('words are counted in any script', () => expect(countWords("don't — 3.5 да, нет")).toBe(4))

// A line break gives up one line at a time, and the point in 3.5 ends nothing because no space
// follows it.
test.each([
  ['Hello. How are', ['Hello.'], 'How are'],
  ['Wait… what?! ', ['Wait…', 'what?!'], ''],
  ['one\ntwo\nthree', ['one'], 'two\nthree'],
  ['Version 3.5 is out ', [], 'Version 3.5 is out '],
])('the sentences of %j', (text, sentences, rest) => expect(takeSentences(text)).toEqual({ sentences, rest }))

test.each([
  ['```js\nrun()\n```', ''],
  ['> **See** https://a.example/b_c and `snake_case`', 'See and snakecase'],
])('%j is read aloud as %j', (text, spoken) => expect(speakable(text)).toBe(spoken))

test('an answer that goes astray into marks is read at once', () => {
  const started = processorMs()
  expect(takeSentences(`${'!'.repeat(50_000)}a`).sentences).toEqual([])
  expect(processorMs() - started).toBeLessThan(1000)
})
