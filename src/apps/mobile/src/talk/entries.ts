// The store's maps are replaced, never changed, so that a selector sees what is new.

export function withEntry<Value>(
  map: ReadonlyMap<string, Value>,
  key: string,
  value: Value,
): Map<string, Value> {
  return new Map(map).set(key, value)
}

export function withoutEntry<Value>(map: ReadonlyMap<string, Value>, key: string): Map<string, Value> {
  const rest = new Map(map)
  rest.delete(key)
  return rest
}
