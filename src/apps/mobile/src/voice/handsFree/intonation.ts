/*
 * Turns the level samples of one listening, with the heard text, into a few numbers about how it
 * was spoken.
 */
import { type LevelSample, OFF, ON } from './turnDetection'

/** How a turn was spoken, measured from its first loud sample to the last one that is not quiet. */
export interface Intonation {
  durationMs: number
  meanLevel: number
  peakLevel: number
  wordsPerSecond: number
  pauseBeforeMs: number
}

/**
 * Pieces without a letter, digit or apostrophe are not counted: "yes - 5" gives 2.
 */
export const countWords = (text: string): number =>
  text.split(/\s+/).filter((piece) => /[\p{L}\p{N}']/u.test(piece)).length

const rounded = (value: number, steps: number) => Math.round(value * steps) / steps
const peakOf = (samples: LevelSample[]) => rounded(Math.max(0, ...samples.map(({ level }) => level)), 1000)

export function intonationOf(samples: LevelSample[], heard: string, startedAt: number): Intonation {
  const from = samples.findIndex(({ level }) => level >= ON)
  const to = samples.findLastIndex(({ level }) => level >= OFF)
  const [first, last] = [samples[from], samples[to]]
  // With no sample at ON the index is -1 and first is undefined. The peak is then taken from all
  // samples.
  if (!first || !last)
    return { durationMs: 0, meanLevel: 0, peakLevel: peakOf(samples), wordsPerSecond: 0, pauseBeforeMs: 0 }
  const span = samples.slice(from, to + 1)
  // A single sample gives 0, and the pace below is then 0 too, not a division by zero.
  const durationMs = Math.max(last.at - first.at, 0)
  // Started at 1000, first loud at 1500 and last at 3500: duration 2000, pause 500, and five words
  // make 2.5 a second.
  return {
    durationMs,
    meanLevel: rounded(span.reduce((sum, { level }) => sum + level, 0) / span.length, 1000),
    peakLevel: peakOf(span),
    wordsPerSecond: durationMs ? rounded(countWords(heard) / (durationMs / 1000), 10) : 0,
    pauseBeforeMs: Math.max(first.at - startedAt, 0),
  }
}
