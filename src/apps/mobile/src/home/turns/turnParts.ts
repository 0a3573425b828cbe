import type { ChatTurn, TurnElement } from '../../chat/chatTurns'
import type { LongTexts } from '../../controls/markdown/longTexts'
import type { Section } from '../../controls/markdown/sections'

/** An element of an answer, or one section of its text. */
export interface Piece {
  /** The element's place in the answer. */
  at: number
  el: TurnElement
  section?: Section
}

/** What one row of the thread draws: a turn, or a part of a long answer. */
export interface TurnPart {
  /** Up to date in the last part only: the earlier ones stay as they are while an answer grows. */
  turn: ChatTurn
  pieces: Piece[]
  isFirst: boolean
  isLast: boolean
  /** Its text is still to be read. */
  isUnread: boolean
}

/** The name of a part. A growing answer adds rows and keeps the earlier ones. */
export interface PartRow {
  key: string
  id: string
  part: number
}

const isSame = (a: Piece, b: Piece | undefined) => (a.section ? a.section === b?.section : a.el === b?.el)

/** Divides the turns of a thread, and gives the same objects for what has not changed. */
export function turnDivider(texts: LongTexts) {
  const known = new Map<string, { turn: ChatTurn; isUnread: boolean; parts: TurnPart[]; rows: PartRow[] }>()

  function piecesOf(turn: ChatTurn): Piece[][] {
    const parts: Piece[][] = [[]]
    if (turn.who === 'you' || texts.isUnread(turn.id)) return parts
    for (const [at, el] of turn.els.entries()) {
      if (el.k !== 'text' || texts.isShort(turn.id)) {
        parts.at(-1)!.push({ at, el })
        continue
      }
      for (const [n, section] of texts.sectionsOf(turn.id, at, el.h).entries()) {
        if (n > 0) parts.push([])
        parts.at(-1)!.push({ at, el, section })
      }
    }
    return parts
  }

  return (turn: ChatTurn) => {
    const { id } = turn
    const last = known.get(id)
    const isUnread = texts.isUnread(id)
    if (last?.turn === turn && last.isUnread === isUnread) return last
    const divided = piecesOf(turn)
    const parts = divided.map((pieces, n): TurnPart => {
      const isLast = n === divided.length - 1
      const before = last?.parts[n]
      const stays =
        before && !isLast && !before.isLast && pieces.every((one, at) => isSame(one, before.pieces[at]))
      return stays ? before : { turn, pieces, isFirst: n === 0, isLast, isUnread }
    })
    // Another object makes the list draw a row again.
    const lastRows = last?.isUnread === isUnread ? last.rows : []
    const rows = parts.map((_, n) => lastRows[n] ?? { key: n ? `${id}/${n}` : id, id, part: n })
    const next = { turn, isUnread, parts, rows }
    known.set(id, next)
    return next
  }
}
