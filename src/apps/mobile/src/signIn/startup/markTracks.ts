/** The figure with what circles around the mark, in widths of the mark. */
export const ORBIT = 2.4

/** How long the mark takes for a high hop, a low one and the turn of what circles around it. */
export const LOOP_MS = 4800

/** A value that moves in straight lines between points of the loop, each [time from 0 to 1, value]. */
type Track = readonly (readonly [at: number, value: number])[]

const LIFT: Track = [
  [0, 0],
  [0.25, -7],
  [0.5, 0],
  [0.75, -3],
  [1, 0],
]
const TILT: Track = [
  [0, 0],
  [0.18, -6],
  [0.3, 4],
  [0.5, 0],
  [1, 0],
]
const SWELL: Track = [
  [0, 1],
  [0.25, 1.04],
  [0.5, 1],
  [1, 1],
]
const SHADE: Track = [
  [0, 1],
  [0.25, 0.8],
  [0.5, 1],
  [0.75, 0.9],
  [1, 1],
]

function valueAt(track: Track, time: number): number {
  const next = track.findIndex(([at]) => at >= time)
  const [toAt, to] = track[next]!
  const [fromAt, from] = track[Math.max(next - 1, 0)]!
  return toAt === fromAt ? to : from + ((to - from) * (time - fromAt)) / (toAt - fromAt)
}

export type Transform = { translateY?: number; rotate?: string; scale?: number; scaleX?: number }

/** The transforms of a view at each point of the loop at which one of its tracks turns, by percentage. */
function stepsOf(tracks: readonly Track[], transformAt: (time: number) => Transform[]) {
  const times = [...new Set(tracks.flatMap((track) => track.map(([at]) => at)))].sort((a, b) => a - b)
  return Object.fromEntries(times.map((time) => [`${time * 100}%`, transformAt(time)]))
}

export const STEPS = {
  hop: stepsOf([LIFT, TILT, SWELL], (time) => [
    { translateY: valueAt(LIFT, time) },
    { rotate: `${valueAt(TILT, time)}deg` },
    { scale: valueAt(SWELL, time) },
  ]),
  shadow: stepsOf([SHADE], (time) => [{ scaleX: valueAt(SHADE, time) }]),
  turn: { '0%': [{ rotate: '0deg' }], '100%': [{ rotate: '360deg' }] },
} satisfies Record<string, Record<string, Transform[]>>
