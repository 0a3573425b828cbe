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
  let rest = ''
  return {
    push(chunk) {
      rest += chunk
      for (let end = rest.indexOf('\n\n'); end >= 0; end = rest.indexOf('\n\n')) {
        const frame = rest.slice(0, end)
        // Cut before the call: a callback that throws must not see the same frame again.
        rest = rest.slice(end + 2)
        deliver(frame, onValue)
      }
    },
    end() {
      const frame = rest
      rest = ''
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
