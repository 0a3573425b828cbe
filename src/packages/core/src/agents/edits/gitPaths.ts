const ESCAPES: Record<string, string> = { a: '\x07', b: '\b', t: '\t', n: '\n', v: '\v', f: '\f', r: '\r' }

function fromOctalBytes(escaped: string): string {
  const bytes = escaped.split('\\').slice(1)
  return new TextDecoder().decode(Uint8Array.from(bytes, (byte) => Number.parseInt(byte, 8)))
}

/** A name as it is on the disk. Git puts unusual ones in quotes, with every byte beyond ASCII as an octal escape. */
export function unquotePath(name: string): string {
  if (!/^".*"$/.test(name)) return name
  return name
    .slice(1, -1)
    .replace(/(?:\\[0-7]{3})+|\\(.)/g, (escaped, letter?: string) =>
      letter ? (ESCAPES[letter] ?? letter) : fromOctalBytes(escaped),
    )
}

/** The path behind "---" or "+++"; empty for the side on which the file does not exist. */
export function sidePath(side: string): string {
  const name = unquotePath(side.trim().split('\t', 1)[0]!)
  return name === '/dev/null' ? '' : name.replace(/^[ab]\//, '')
}

// The same name twice is tried first: it may itself hold " b/".
const PAIRS = [
  /^(a\/(.+)) (b\/\2)$/,
  /^("a\/(?:[^"\\]|\\.)*") ("b\/.*"|b\/.*)$/,
  /^(a\/.*?) ("b\/.*")$/,
  /^(a\/.*) (b\/.*)$/,
]

/** The old and the new path behind "diff --git". */
export function headerPaths(both: string): [from: string, to: string] {
  for (const pair of PAIRS) {
    const found = pair.exec(both)
    if (found) return [unquotePath(found[1]!).slice(2), unquotePath(found.at(-1)!).slice(2)]
  }
  return [both, both]
}
