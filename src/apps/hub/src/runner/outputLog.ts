/**
 * The recent output of a shell. Positions count every byte since the shell began; the memory is taken once,
 * however much runs through.
 */
export class OutputLog {
  private readonly bytes: Buffer
  private size = 0
  end = 0

  constructor(private readonly keep: number) {
    this.bytes = Buffer.alloc(2 * keep)
  }

  append(added: Buffer): void {
    this.end += added.length
    const last = added.subarray(-this.keep)
    if (this.size + last.length > this.bytes.length) {
      const kept = Math.min(this.size, this.keep)
      this.bytes.copyWithin(0, this.size - kept, this.size)
      this.size = kept
    }
    this.size += last.copy(this.bytes, this.size)
  }

  /** What came after a position; when part of that is gone, it begins with the first whole line that is left. */
  since(position: number): Buffer {
    const kept = this.bytes.subarray(0, this.size)
    const from = position - (this.end - this.size)
    return Buffer.from(kept.subarray(from < 0 ? kept.indexOf('\n') + 1 : from))
  }

  tail(length: number): string {
    return this.bytes.toString('utf8', Math.max(0, this.size - length), this.size)
  }
}
