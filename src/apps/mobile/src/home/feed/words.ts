import { stopwatch } from '@corvane/core/text/clock'

/** Two letters for a name. */
export function initialsOf(name: string): string {
  // By code points, so that an emoji is not cut in half.
  const [first, second] = name
    .split(/[\s._@-]+/)
    .filter(Boolean)
    .map((piece) => [...piece])
  if (!first) return '?'
  return (second ? [first[0], second[0]] : first.slice(0, 2)).join('').toUpperCase()
}

/** A hue from 0 to 359, always the same for a text. */
export function hueOf(text: string): number {
  let sum = 0
  for (let at = 0; at < text.length; at++) sum = (sum * 31 + text.charCodeAt(at)) | 0
  return Math.abs(sum) % 360
}

/** A running time: "1:15", "1:02:05". */
export function elapsedOf(since: number, now: number): string {
  return stopwatch((now - since) / 1000)
}

/** An age, the same in every language: "now", "5m", "47h", "2d". */
export function agoOf(at: number, now: number): string {
  const minutes = Math.round((now - at) / 60_000)
  if (minutes < 1) return 'now'
  if (minutes < 60) return `${minutes}m`
  const hours = Math.round(minutes / 60)
  return hours < 48 ? `${hours}h` : `${Math.round(hours / 24)}d`
}
