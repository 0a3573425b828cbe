import type { Transform } from 'sucrase'
import { tokensOf } from './tokens'

/**
 * The compiler reads an exported variable where the list of exports stands, and fails when it is declared below. This
 * moves such lists to the end; everything else stays on its line.
 */
export function exportsLast(source: string, transforms: Transform[]): string {
  if (!/\bexport\s*\{/.test(source)) return source
  const tokens = tokensOf(source, transforms)
  const starts = [0]
  for (let at = source.indexOf('\n'); at >= 0; at = source.indexOf('\n', at + 1)) starts.push(at + 1)
  const placeOf = ({ line, column }: (typeof tokens)[number]) => starts[line - 1]! + column - 1

  const rest: string[] = []
  const lists: string[] = []
  let from = 0
  tokens.forEach((token, index) => {
    if (token.kind !== 'export' || tokens[index + 1]?.kind !== '{') return
    const close = tokens.findIndex(({ kind }, at) => at > index && kind === '}')
    // What another file exports is there by then.
    if (close < 0 || tokens[close + 1]?.text === 'from') return
    const [start, end] = [placeOf(token), placeOf(tokens[close]!) + 1]
    const list = source.slice(start, end)
    rest.push(source.slice(from, start), list.replace(/[^\n]/g, ' '))
    lists.push(list)
    from = end
  })
  return lists.length ? [...rest, source.slice(from), '\n', lists.join(';')].join('') : source
}
