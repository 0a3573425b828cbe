import { filled, isTrue, maybe, number, or, type Read, record, rows, tagged, text } from '@corvane/core/read'
import { artifact, blockCard, type ChatStreamEvent, queuedTask, quickReply } from '../data/port/chatEvents'

/** The kinds of pieces that an answer is made of. */
export const ELEMENT_KINDS = {
  /** Markdown. */
  text: record({ h: text }),
  thinking: record({ h: text }),
  canvas: record({ blocks: rows(blockCard) }),
  chips: record({ items: rows(quickReply) }),
  run: record({ tasks: rows(queuedTask) }),
  tool: record({ name: text, summary: or(text, ''), done: isTrue }),
  artifact: record({ artifact }),
  gaps: record({ ok: isTrue, gaps: rows(record({ reason: text })) }),
  /** `message` is a code, or any text of the service; `wake` names a machine that can be woken. */
  error: record({ message: or(text, 'no_answer'), wake: maybe(filled) }),
  /** Why the answer comes from another place than expected. */
  route: record({ message: text, wake: maybe(filled) }),
  /** What answered. */
  via: record({ label: text }),
  sources: record({
    items: rows(record({ docId: text, ord: or(number, 0), title: or(text, ''), label: or(text, '') })),
  }),
}

export const turnElement = tagged('k', ELEMENT_KINDS)
export type TurnElement = Read<typeof turnElement>
export type ElementOf<Kind extends TurnElement['k']> = Extract<TurnElement, { k: Kind }>

export interface PersonTurn {
  id: string
  who: 'you'
  h: string
  /** How many pictures went with it; the pictures themselves are never kept. */
  images?: number
}

export interface MascotTurn {
  id: string
  who: 'mic'
  els: TurnElement[]
}

export type ChatTurn = PersonTurn | MascotTurn

let idsDrawn = 0

/** An id for a turn, a chat or a project. */
export const nextTurnId = (): string => `t${Date.now().toString(36)}-${++idsDrawn}`

const replaced = (elements: TurnElement[], index: number, element: TurnElement) =>
  elements.map((old, at) => (at === index ? element : old))

/** Lets the last element grow when it is of this kind, and else starts one. */
export function withWords(elements: TurnElement[], k: 'text' | 'thinking', words: string): TurnElement[] {
  const last = elements.at(-1)
  if (last?.k !== k) return [...elements, { k, h: words }]
  return replaced(elements, elements.length - 1, { k, h: last.h + words })
}

/** Folds an event of the assistant's stream into an answer; gives the same list when nothing changes. */
export function applyEvent(elements: TurnElement[], event: ChatStreamEvent): TurnElement[] {
  switch (event.type) {
    case 'text':
      return withWords(elements, 'text', event.delta)
    case 'suggest': {
      const index = elements.findLastIndex(({ k }) => k === 'canvas')
      const canvas = elements[index]
      if (canvas?.k !== 'canvas') return [...elements, { k: 'canvas', blocks: event.blocks }]
      const shown = new Set(canvas.blocks.map(({ id }) => id))
      const added = event.blocks.filter(({ id }) => !shown.has(id))
      if (added.length === 0) return elements
      return replaced(elements, index, { k: 'canvas', blocks: [...canvas.blocks, ...added] })
    }
    case 'tool': {
      const { name, summary } = event
      if (event.phase === 'start') return [...elements, { k: 'tool', name, summary, done: false }]
      const index = elements.findLastIndex((one) => one.k === 'tool' && one.name === name && !one.done)
      return index < 0 ? elements : replaced(elements, index, { k: 'tool', name, summary, done: true })
    }
    case 'choices':
      return [...elements, { k: 'chips', items: event.items }]
    case 'run':
      return [...elements, { k: 'run', tasks: event.tasks }]
    case 'artifact':
      return [...elements, { k: 'artifact', artifact: event.artifact }]
    case 'validation':
      return [...elements, { k: 'gaps', ok: event.ok, gaps: event.gaps }]
    case 'error':
      return [...elements, { k: 'error', message: event.message }]
    default:
      return elements
  }
}

/** Whether an answer holds nothing yet but notes on where it comes from. */
export const turnIsEmpty = (elements: readonly TurnElement[]): boolean =>
  elements.every((one) =>
    one.k === 'text' ? !one.h.trim() : one.k === 'via' || one.k === 'route' || one.k === 'sources',
  )

/** False for an answer that was never begun. */
export const saysSomething = (turn: ChatTurn): boolean => turn.who === 'you' || !turnIsEmpty(turn.els)
