import type { TextStore } from '../platform/storage/store'

type Operation = keyof TextStore

/** A store of the device, in memory. It outlives `jest.resetModules()`, as the real one outlives the app. */
export class FakeStore implements TextStore {
  /** What is kept: fill it before, look at it after. */
  readonly kept = new Map<string, string>()
  /** The operations that reject for now. */
  readonly failing = new Set<Operation>()
  /** Grows whenever an operation begins or ends. */
  steps = 0
  private readonly held = new Map<Operation, Promise<void>>()

  /** A key that the phone would refuse is refused here too, although a browser takes any. */
  constructor(private readonly validKey = /./) {}

  read = (key: string) => this.run('read', key, () => this.kept.get(key) ?? null)
  write = (key: string, value: string) => this.run('write', key, () => void this.kept.set(key, value))
  remove = (key: string) => this.run('remove', key, () => void this.kept.delete(key))

  /** The synchronous look-up. It throws while "read" is set to fail. */
  has(key: string): boolean {
    if (this.failing.has('read')) throw new Error('the store refused to read')
    return this.kept.has(key)
  }

  /** Keeps every such operation waiting until the returned function is called. */
  hold(operation: Operation): () => void {
    let release = () => {}
    this.held.set(operation, new Promise((resolve) => (release = resolve)))
    return () => {
      this.held.delete(operation)
      release()
    }
  }

  reset(): void {
    this.kept.clear()
    this.failing.clear()
    this.held.clear()
  }

  private async run<T>(operation: Operation, key: string, work: () => T): Promise<T> {
    this.steps += 1
    if (!this.validKey.test(key)) throw new Error(`the store takes no such key: ${key}`)
    if (this.held.has(operation)) await this.held.get(operation)
    this.steps += 1
    if (this.failing.has(operation)) throw new Error(`the store refused to ${operation}`)
    return work()
  }
}

export const fakeSecureStore = new FakeStore(/^[\w.-]+$/)
export const fakeDocuments = new FakeStore()
