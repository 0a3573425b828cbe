// What a sleeping mascot dreams, and when. All times are ms since it fell asleep.

import { randomFrom } from '../random'

export interface Dream {
  readonly id: string
  /** A joke comes from the catalogue, a hint from the page. */
  readonly kind: 'joke' | 'hint'
  readonly text: string
  /** Drawn as moving shapes, with the text as their label. */
  readonly scene?: 'orbit' | 'stack' | 'float'
  readonly frames?: readonly string[]
  readonly frameMs?: number
  /** The page's own value; a dream that carries one can be pressed. */
  readonly open?: unknown
}

export interface DreamState {
  readonly dream: Dream | null
  readonly since: number
  /** Dreams shown so far. */
  readonly count: number
  /** The catalogue dreams of the present round. */
  readonly seen: readonly string[]
  readonly lastHint: boolean
}

export const DREAM_AFTER = 20_000
export const DREAM_LIFE = 7000
export const DREAM_GAP_MIN = 75_000
export const DREAM_GAP_MAX = 165_000
export const DREAM_FRAME_MS = 900

/** Two large odd steps, so that the pauses and the picks of one seed have nothing in common. */
const GAP_STRIDE = 2654435769
const PICK_STRIDE = 2246822507

const joke = (id: string, text: string, more?: Partial<Dream>): Dream => ({ id, kind: 'joke', text, ...more })

export const DREAMS: readonly Dream[] = [
  joke('orbit', 'Shapes orbiting a little sun', { scene: 'orbit' }),
  joke('stack', 'Building a tiny world', { scene: 'stack' }),
  joke('float', 'Weightless geometric friends', { scene: 'float' }),
  joke('all-green', 'dreamt every test was green. All of them.'),
  joke('no-todos', 'dreamt of a repository with no TODOs.'),
  joke('humming', '( ˘ ³˘) ♪', { frames: ['( ˘ ³˘) ♪', '( ˘ ³˘) ♫'], frameMs: 1200 }),
  joke('build-done', '[▓▓▓▓▓▓] 100%', {
    frames: ['[▓     ] 12%', '[▓▓▓   ] 48%', '[▓▓▓▓▓ ] 87%', '[▓▓▓▓▓▓] 100%'],
  }),
  joke('conflict-gone', 'the merge conflict resolved itself ¯\\_(ツ)_/¯'),
  joke('small-bundle', 'dreamt I was a 3 kB bundle.'),
  joke('someone-read', 'dreamt someone read the docs.'),
  joke('todo-meaning', 'dreamt I remembered what that TODO was about.'),
  joke('nothing-left', 'dreamt there was nothing left to do. Woke up a bit sad.'),
  joke('counting-cubes', 'counting cubes…', { frames: ['▫ ▫ ▫', '▪ ▫ ▫', '▪ ▪ ▫', '▪ ▪ ▪'] }),
]

export const initialDreams = (): DreamState => ({
  dream: null,
  since: 0,
  count: 0,
  seen: [],
  lastHint: false,
})

/** When dream number `n`, counted from 0, is due. */
export function dreamAt(seed: number, n: number): number {
  let at = DREAM_AFTER
  for (let i = 1; i <= n; i++) {
    const chance = randomFrom(seed + i * GAP_STRIDE)()
    at += DREAM_LIFE + Math.round(DREAM_GAP_MIN + (DREAM_GAP_MAX - DREAM_GAP_MIN) * chance)
  }
  return at
}

/** Hints and jokes take turns, and no joke comes again before all were told. */
export function pickDream(
  state: DreamState,
  hints: readonly Dream[],
  catalogue: readonly Dream[] = DREAMS,
  seed = 0,
): Dream | null {
  const hint = hints[state.count % hints.length] ?? null
  if ((hint && !state.lastHint) || catalogue.length === 0) return hint
  const unseen = catalogue.filter(({ id }) => !state.seen.includes(id))
  const pool = unseen.length > 0 ? unseen : catalogue
  return pool[Math.floor(randomFrom(seed + state.count * PICK_STRIDE)() * pool.length)]!
}

export function tickDreams(
  state: DreamState,
  at: number,
  options: { seed?: number; hints?: readonly Dream[]; catalogue?: readonly Dream[] } = {},
): DreamState {
  const { seed = 0, hints = [], catalogue = DREAMS } = options
  if (state.dream) return at - state.since >= DREAM_LIFE ? { ...state, dream: null, since: at } : state
  if (at < dreamAt(seed, state.count)) return state
  const dream = pickDream(state, hints, catalogue, seed)
  if (!dream) return state
  const lastHint = dream.kind === 'hint'
  const round = state.seen.includes(dream.id) ? [] : state.seen
  return {
    dream,
    since: at,
    count: state.count + 1,
    seen: lastHint ? state.seen : [...round, dream.id],
    lastHint,
  }
}

const frameMsOf = (dream: Dream) => dream.frameMs || DREAM_FRAME_MS

/** The text to draw when the dream has been showing for `elapsed` ms. */
export function dreamFrame(dream: Dream, elapsed: number): string {
  const { frames } = dream
  if (!frames?.length) return dream.text
  return frames[Math.floor(Math.max(0, elapsed) / frameMsOf(dream)) % frames.length] ?? dream.text
}

export function untilDreamChange(state: DreamState, at: number, seed = 0): number {
  const { dream } = state
  if (!dream) return Math.max(0, dreamAt(seed, state.count) - at)
  const shown = at - state.since
  const left = Math.max(0, DREAM_LIFE - shown)
  if (!dream.frames?.length) return left
  return Math.min(left, frameMsOf(dream) - (Math.max(0, shown) % frameMsOf(dream)))
}
