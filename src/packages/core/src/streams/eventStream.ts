import { parseJson } from '../json'

export interface EventParser {
  /** Takes the next piece of the stream and delivers every frame that it completes. */
  push(chunk: string): void
  /** The stream has ended: what is left counts as one last frame. */
  end(): void
}

/** Writes a value as one event-stream frame. */
export function encodeEvent(value: unknown): string {
  return `data: ${JSON.stringify(value)}\n\n`
}

/**
 * Reads event-stream frames from text that arrives in pieces of any size, and hands over the JSON value of each.
 * Frames without data or with broken JSON are passed over.
 */
export function createEventParser(onValue: (value: unknown) => void): EventParser {
  /** The frame that is not whole yet. Nothing is sought in it, or a long one would be read again with every piece. */
  let rest = ''
  /** A line feed behind it, which may be half of a frame's end. */
  let feed = ''
  let whole: string[] = []
  return {
    push(chunk) {
      const pieces = (feed + chunk).split('\n\n')
      const last = pieces.pop()!
      for (const piece of pieces) {
        whole.push(rest + piece)
        rest = ''
      }
      feed = last.endsWith('\n') ? '\n' : ''
      rest += feed ? last.slice(0, -1) : last
      let count = 0
      try {
        for (const frame of whole) {
          count += 1
          deliver(frame, onValue)
        }
      } finally {
        // A callback that throws must not see the same frame again.
        whole = whole.slice(count)
      }
    },
    end() {
      const frame = rest + feed
      rest = ''
      feed = ''
      deliver(frame, onValue)
    },
  }
}

function deliver(frame: string, onValue: (value: unknown) => void): void {
  const data = frame
    .split('\n')
    .filter((line) => line.startsWith('data:'))
    .map((line) => line.replace(/^data: ?/, '').replace(/\r$/, ''))
  const value = parseJson(data.join('\n'))
  if (value !== undefined) onValue(value)
}
