import { type FaceName, MOUTH_FRAME_MS } from '../../faces'
import { type Elements, fit } from './elements'
import type { Timer } from './pump'

export interface SayOptions {
  /** The face while the line is up; "talk" unless given. */
  face?: string
  /** How long the line stays; 0 keeps it until it is closed. By default, long enough to be read. */
  ms?: number
}

const readingMs = (text: string) => Math.min(9000, 2200 + 45 * text.length)

/** The speech bubble and the timing of the mouth. */
export class Speech {
  /** The face to return to when the bubble closes; `null` while none is up. */
  private sayBase: FaceName | null = null
  private speakFrom = 0
  private speakUntil = 0
  private closing: Timer

  constructor(
    private readonly elements: Elements,
    private readonly setFace: (name: string) => void,
  ) {}

  get bubbleUp(): boolean {
    return this.sayBase !== null
  }

  open(text: string, base: FaceName, { face = 'talk', ms = readingMs(text) }: SayOptions): void {
    this.stop()
    this.sayBase ??= base
    this.elements.bubble.textContent = text
    this.elements.cube.toggleAttribute('data-say', true)
    this.fitBubble()
    this.setFace(face)
    if (ms > 0 && Number.isFinite(ms)) this.closing = setTimeout(() => this.close(), ms)
  }

  close(): void {
    this.stop()
    this.elements.cube.removeAttribute('data-say')
    this.elements.bubble.textContent = ''
    if (this.sayBase) this.setFace(this.sayBase)
    this.sayBase = null
  }

  fitBubble(): void {
    if (this.bubbleUp) fit(this.elements.cube, this.elements.bubble, '--boko-bubble-dx', 'data-below')
  }

  moveMouth(from: number, until: number): void {
    this.speakFrom = from
    this.speakUntil = until
  }

  /** The mouth's frame; -1 while it rests. */
  mouthAt(now: number): number {
    return now < this.speakUntil ? Math.floor((now - this.speakFrom) / MOUTH_FRAME_MS) : -1
  }

  stop(): void {
    clearTimeout(this.closing)
  }
}
