import { number, or, type Read, record, rows, text } from '../read'

const captureItem = record(
  { id: text, owner: text, url: text, createdAt: or(number, 0), excerpt: or(text, '') },
  { keepRest: true },
)

/** A link that waits on the device for the service. */
export type CaptureItem = Read<typeof captureItem>

export interface CaptureStorage {
  read(): Promise<string | null>
  write(text: string): Promise<void>
}

/** Of all owners together. */
const ITEMS_MAX = 100
const EXCERPT_MAX = 20_000

/** One bad row fails the whole queue: left out, it would be gone with the next write. */
function parseQueue(stored: string | null): CaptureItem[] {
  const value: unknown = stored ? JSON.parse(stored) : []
  const items = rows(captureItem)(value)
  if (Array.isArray(value) && value.length === items.length) return items
  throw new Error('The saved queue cannot be read. Keep your link and retry.')
}

/** The captured links that the service has not accepted yet, of everybody who uses this device. */
export class CaptureQueue {
  private last: Promise<unknown> = Promise.resolve()

  constructor(private readonly storage: CaptureStorage) {}

  /** Runs on the stored list once every earlier transaction has settled. */
  transaction<T>(run: (items: CaptureItem[]) => T | Promise<T>): Promise<T> {
    const start = async () => run(parseQueue(await this.storage.read()))
    const step = this.last.then(start, start)
    this.last = step
    return step
  }

  list(owner: string): Promise<CaptureItem[]> {
    return this.transaction((items) => items.filter((item) => item.owner === owner))
  }

  /** Keeps all of the links or none. One that this owner has queued already stays as it is. */
  enqueue(owner: string | null, urls: readonly string[], excerpt = ''): Promise<void> {
    return this.transaction((items) => {
      if (!owner) throw new Error('Sign in before saving.')
      for (const url of urls) {
        if (items.some((item) => item.owner === owner && item.url === url)) continue
        const createdAt = Date.now()
        const id = createdAt.toString(36) + Math.random().toString(36).slice(2)
        items.push({ id, owner, url, createdAt, excerpt: excerpt.slice(0, EXCERPT_MAX) })
      }
      if (items.length > ITEMS_MAX) throw new Error('Sync or remove pending links before adding more.')
      return this.storage.write(JSON.stringify(items))
    })
  }

  acknowledge(owner: string, id: string): Promise<void> {
    return this.transaction((items) =>
      this.storage.write(JSON.stringify(items.filter((item) => item.owner !== owner || item.id !== id))),
    )
  }
}
