/*
 * Runs the dreams of a sleeping mascot and draws them into its cloud. While the face is `sleep`,
 * `dream` measures time from the start of that sleep, moves the dream state on and repaints;
 * another face drops the state. `sleepFor` tells the frame loop how long the cloud can be left
 * alone, and `press` hands a dream that can be opened to the page.
 */
import { type Dream, dreamAt, dreamFrame, initialDreams, tickDreams, untilDreamChange } from '../dreams'
import type { MoodState } from '../mood'
import { type Elements, fit, span } from './elements'

export interface DreamOptions {
  /** Asked each time a dream is due; the hints among its items are dreamt in turn with the jokes. */
  dreams?: () => readonly (Dream | null | undefined)[]
  /** The person pressed the cloud of a dream that carries `open`. */
  onDream?: (dream: Dream) => void
}

const MOST_HINTS = 3

const isHint = (item: Dream | null | undefined): item is Dream =>
  item?.kind === 'hint' && typeof item.text === 'string' && item.text !== ''

function scene(cloud: HTMLElement, name: string, label: string): HTMLElement {
  const box = span(cloud, 'boko-dream-scene')
  box.dataset.scene = name
  box.setAttribute('aria-label', label)
  box.append(...['circle', 'square', 'triangle'].map((shape) => span(cloud, `boko-dream-piece ${shape}`)))
  return box
}

/** The dreams of one mascot, and the cloud that shows them. */
export class DreamCloud {
  private dreams = initialDreams()
  private asleepAt: number | null = null
  private dreamDrawn: string | null = null

  constructor(
    private readonly elements: Elements,
    private readonly seed: number,
    private readonly dreamSource: DreamOptions['dreams'],
    private readonly onDream: DreamOptions['onDream'],
  ) {}

  dream(now: number, mood: MoodState): void {
    if (mood.face !== 'sleep') {
      this.endDreams()
      return
    }
    // Kept from the first frame of a sleep, so a later change of `mood.since` does not restart the
    // count. With `since` at 5000, a frame at 12000 gives 7000 ms of sleep.
    this.asleepAt ??= mood.since
    const elapsed = now - this.asleepAt
    const before = this.dreams
    // The page's callback runs only in a frame where no dream is up and the next one is due.
    const due = !before.dream && elapsed >= dreamAt(this.seed, before.count)
    this.dreams = tickDreams(before, elapsed, { seed: this.seed, hints: due ? this.hints() : [] })
    this.paintDream(elapsed)
    if (this.dreams.dream !== before.dream) this.fitDream()
  }

  sleepFor(now: number): number {
    return this.asleepAt === null ? Infinity : untilDreamChange(this.dreams, now - this.asleepAt, this.seed)
  }

  endDreams(): void {
    if (this.asleepAt === null) return
    this.asleepAt = null
    this.dreams = initialDreams()
    this.paintDream(0)
  }

  fitDream(): void {
    if (this.dreams.dream) fit(this.elements.cube, this.elements.cloud, '--boko-dream-dx', 'data-dream-below')
  }

  press(event: Event, wake: () => void): void {
    // Taken first: waking ends the dream.
    const { dream } = this.dreams
    wake()
    if (!dream || !this.opens(dream)) return
    // Without this the press would bubble to the cube's own `pointerdown` listeners. A dream that
    // cannot be opened lets it through.
    event.stopPropagation()
    this.onDream?.(dream)
  }

  private opens(dream: Dream): boolean {
    return dream.open != null && this.onDream != null
  }

  private hints(): Dream[] {
    try {
      // Filtered before it is cut, so empty or foreign items do not use up one of the three
      // places.
      return (this.dreamSource?.() ?? []).filter(isHint).slice(0, MOST_HINTS)
    } catch {
      // When the page's callback throws, the built-in dreams are shown.
      return []
    }
  }

  private paintDream(elapsed: number) {
    const { cube, cloud } = this.elements
    const { dream, since } = this.dreams
    const text = dream && dreamFrame(dream, elapsed - since)
    // An unchanged text leaves the cloud alone, so the shapes of a scene are not rebuilt in each
    // frame.
    if (text === this.dreamDrawn) return
    this.dreamDrawn = text
    if (dream?.scene) cloud.replaceChildren(scene(cloud, dream.scene, dream.text))
    else cloud.textContent = text
    cloud.classList.toggle('is-anim', Boolean(dream?.frames?.length))
    cube.toggleAttribute('data-dream', dream !== null)
    cube.toggleAttribute('data-dream-open', dream !== null && this.opens(dream))
    if (!dream) cube.removeAttribute('data-dream-below')
  }
}
