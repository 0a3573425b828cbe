/**
 * A map of limited size, for what is kept for callers who have not signed in. A new entry beyond the limit drops the
 * one that was set the longest ago; setting an entry again counts as new.
 */
export class Recent<Key, Value> extends Map<Key, Value> {
  constructor(private readonly limit: number) {
    super()
  }

  override set(key: Key, value: Value): this {
    this.delete(key)
    super.set(key, value)
    if (this.size > this.limit) this.delete(this.keys().next().value as Key)
    return this
  }
}
