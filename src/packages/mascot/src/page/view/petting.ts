/*
 * Turns pointer moves over the mascot into a stroke that warms it step by step and ends in love
 * and hearts. `petMove` feeds the stroke, `endIfPaused` drops it after too long a pause, and
 * `petEnd` clears both the stroke and the blush. What the mascot does in answer goes through the
 * `Petted` callbacks.
 */
import {
  PET_HEART_LIFE_MS,
  PET_HEARTS,
  petHearts,
  petProgress,
  petStep,
  type Stroke,
  strokeAlive,
  stroking,
} from '../../pet'
import { span } from './elements'
import { clock, hurryPump, type Timer } from './pump'

/** How the mascot answers a stroke. */
interface Petted {
  wake(): void
  tickle(): void
  love(): void
}

const HEART_MARGIN_MS = 120

/** Stroking with the pointer: the blush in steps, and hearts at the end. */
export class Petting {
  private stroke: Stroke | null = null
  private petShown = 0
  private tickled = false
  private heartSeed = 0
  private readonly heartTimers = new Set<Timer>()

  constructor(
    private readonly cube: HTMLElement,
    private readonly still: boolean,
    private readonly mascot: Petted,
  ) {}

  get underWay(): boolean {
    return this.stroke !== null
  }

  petMove(event: PointerEvent): void {
    hurryPump()
    // A drag is no stroke.
    if (event.buttons) this.petEnd()
    else this.strokeAt(event.clientX ?? 0, event.clientY ?? 0)
  }

  private strokeAt(x: number, y: number) {
    const now = clock()
    this.stroke = stroking(this.stroke, now)
    this.mascot.wake()
    const progress = petProgress(this.stroke, now)
    if (progress < 1) return this.showPet(petStep(progress))
    this.mascot.love()
    if (!this.still) this.hearts(x, y)
    this.petEnd()
    // Must follow `petEnd`, which clears the stroke. The meter starts again from zero at once, so
    // stroking on can earn another round of hearts.
    this.stroke = stroking(null, now)
  }

  petEnd(): void {
    this.stroke = null
    this.tickled = false
    this.showPet(0)
  }

  endIfPaused(now: number): void {
    if (this.stroke && !strokeAlive(this.stroke, now)) this.petEnd()
  }

  stop(): void {
    for (const timer of this.heartTimers) clearTimeout(timer)
    this.heartTimers.clear()
  }

  private showPet(step: number) {
    if (step === this.petShown) return
    this.petShown = step
    if (step === 0) return this.cube.removeAttribute('data-pet')
    this.cube.dataset.pet = String(step)
    // One tickle for each stroke, at its first visible step; the later steps only deepen the
    // blush.
    if (!this.tickled) this.mascot.tickle()
    this.tickled = true
  }

  private hearts(pointerX: number, pointerY: number) {
    // Hearts are placed inside the cube, so window coordinates are made relative to it: a pointer
    // at 130 with `left` at 100 gives 30.
    const { left, top } = this.cube.getBoundingClientRect()
    this.heartSeed += PET_HEARTS
    for (const { x, y, drift, delay } of petHearts(pointerX - left, pointerY - top, this.heartSeed)) {
      const heart = span(this.cube, 'boko-heart', '♥')
      heart.style.setProperty('--boko-heart-x', `${x.toFixed(1)}px`)
      heart.style.setProperty('--boko-heart-y', `${y.toFixed(1)}px`)
      heart.style.setProperty('--boko-heart-dx', `${drift.toFixed(1)}px`)
      heart.style.setProperty('--boko-heart-delay', `${Math.round(delay)}ms`)
      this.cube.append(heart)
      // The delay is added because a late heart also ends late: one delayed by 360 ms is removed
      // 480 ms after the plain lifetime.
      const timer = setTimeout(
        () => {
          heart.remove()
          this.heartTimers.delete(timer)
        },
        PET_HEART_LIFE_MS + delay + HEART_MARGIN_MS,
      )
      this.heartTimers.add(timer)
    }
  }
}
