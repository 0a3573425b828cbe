import { type AgentDialect, digestLine, type LineDigest, type ToolAction } from './lineDigest'

/** What one line adds to what is shown; empty when it adds nothing. */
export interface LinePiece {
  /** To append to the answer so far, separators included. */
  delta?: string
  /** The delta is a streamed piece of a message. */
  token?: true
  /** To append to the thinking so far, separators included. */
  thinking?: string
  action?: ToolAction
  result?: string
}

/** Notes an item's whole text, and gives the part of it that is new and whether the item itself is. */
function grow(lastOf: Map<string, string>, id: string, whole: string) {
  const before = lastOf.get(id) ?? ''
  lastOf.set(id, whole)
  return { fresh: whole.startsWith(before) ? whole.slice(before.length) : whole, isNewItem: before === '' }
}

/** Turns the lines of one stream, in their order, into pieces to show. Nothing that a tool repeats is given twice. */
export function agentLineReader(dialect: AgentDialect = 'any'): (line: string) => LinePiece {
  const lastTextOf = new Map<string, string>()
  const lastThinkingOf = new Map<string, string>()
  let textDeltaSeen = false
  let thinkingDeltaSeen = false
  let textShown = false

  function think(thinking: string, { delta, id = '' }: LineDigest): LinePiece {
    if (delta) thinkingDeltaSeen = true
    if (thinkingDeltaSeen) return delta ? { thinking } : {}
    const { fresh, isNewItem } = grow(lastThinkingOf, id, thinking)
    const gap = isNewItem && id && lastThinkingOf.size > 1 ? '\n\n' : ''
    return fresh ? { thinking: gap + fresh } : {}
  }

  function say(text: string, { delta, id }: LineDigest): LinePiece {
    const follows = textShown
    textShown = true
    if (delta) textDeltaSeen = true
    if (textDeltaSeen) return delta ? { delta: text, token: true } : {}
    if (!id) return { delta: follows ? `\n${text}` : text }
    const { fresh, isNewItem } = grow(lastTextOf, id, text)
    return fresh ? { delta: follows && isNewItem ? `\n\n${fresh}` : fresh } : {}
  }

  return (line) => {
    const digest = digestLine(line, dialect)
    const { result, action, thinking, text } = digest
    if (result !== undefined) return { result }
    if (action) return { action }
    if (thinking) return think(thinking, digest)
    return text ? say(text, digest) : {}
  }
}
