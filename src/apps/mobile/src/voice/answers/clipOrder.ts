/*
 * Lets the pieces of an answer arrive in any order and leave by index without gaps: if 1 comes
 * before 0, nothing leaves until 0 is there, then both do.
 */
import type { SayEvent } from './voiceEvents'

/** Puts the numbered pieces of an answer back in order. */
export class ClipOrder {
  private next = 0
  private readonly held = new Map<number, SayEvent>()

  get waiting(): number {
    return this.held.size
  }

  push(piece: SayEvent): void {
    if (piece.index >= this.next) this.held.set(piece.index, piece)
  }

  take(): SayEvent | null {
    const piece = this.held.get(this.next)
    // The index moves on only when its piece was held, so a gap keeps back what follows.
    if (piece) this.held.delete(this.next++)
    return piece ?? null
  }

  takeAll(): SayEvent[] {
    const pieces: SayEvent[] = []
    for (let piece = this.take(); piece; piece = this.take()) pieces.push(piece)
    return pieces
  }
}
