import { getFormattedTokens, type Transform } from 'sucrase'

/** Where a token begins, its kind and its text. */
const TOKEN = /^(\d+):(\d+)-\S+ +(\S+) +(\S+)/

export interface Token {
  line: number
  column: number
  kind: string
  text: string | undefined
}

/** The compiler's own view of a script, which knows texts, patterns and comments for what they are. */
export const tokensOf = (source: string, transforms: Transform[]): Token[] =>
  getFormattedTokens(source, { transforms })
    .split('\n')
    .flatMap((row) => {
      const [, line, column, kind, text] = TOKEN.exec(row) ?? []
      return kind ? [{ line: Number(line), column: Number(column), kind, text }] : []
    })
