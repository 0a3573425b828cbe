import { FACES, type FaceName } from '../../faces'
import { armAngle, faceOffset, type Gaze, gazeToward, type Point, tiltFor } from '../gaze'
import { centreOf, isElement } from './elements'
import { lastPointer } from './pump'

const CENTRE_CACHE_MS = 420
/** A smaller turn of the eyes is not worth a write. */
const GAZE_THRESHOLD = 0.01
const AHEAD: Gaze = { x: 0, y: 0 }

/** Turns a mascot toward its target, or toward the pointer. */
export class Eyes {
  target: Point | Element | null = null
  private gaze = AHEAD
  /** The mascot's own centre, and when it was measured. */
  private rect: Point | null = null
  private rectAt = 0

  constructor(
    private readonly cube: HTMLElement,
    private readonly follow: boolean,
  ) {}

  /** An element may move at any time, so it is measured in every frame. */
  get tracksElement(): boolean {
    return this.target !== null && isElement(this.target)
  }

  forgetCentre(): void {
    this.rect = null
  }

  aim(now: number, face: FaceName, size: number): void {
    const point = face === 'sleep' ? null : this.targetPoint()
    this.setGaze(point ? gazeToward(this.centreAt(now), point) : AHEAD, face, size)
  }

  /** Also for an arm that comes out while the eyes stand still. */
  pointArm(face: FaceName): void {
    if (FACES[face].arm) this.cube.style.setProperty('--boko-arm', `${armAngle(this.gaze).toFixed(1)}deg`)
  }

  private targetPoint(): Point | null {
    if (this.target) return isElement(this.target) ? centreOf(this.target) : this.target
    return this.follow ? lastPointer() : null
  }

  private centreAt(now: number): Point {
    if (!this.rect || now - this.rectAt > CENTRE_CACHE_MS) {
      this.rect = centreOf(this.cube)
      this.rectAt = now
    }
    return this.rect
  }

  private setGaze(gaze: Gaze, face: FaceName, size: number) {
    if (Math.max(Math.abs(gaze.x - this.gaze.x), Math.abs(gaze.y - this.gaze.y)) < GAZE_THRESHOLD) return
    this.gaze = gaze
    const { x, y } = faceOffset(gaze, size)
    const { style } = this.cube
    style.setProperty('--boko-face-x', `${x.toFixed(2)}px`)
    style.setProperty('--boko-face-y', `${y.toFixed(2)}px`)
    style.setProperty('--boko-tilt', `${tiltFor(gaze).toFixed(2)}deg`)
    this.pointArm(face)
  }
}
