import {
  block,
  filled,
  flag,
  isTrue,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  rows,
  tagged,
  text,
  word,
} from '@corvane/core/read'

export const blockCard = record({
  id: filled,
  name: or(text, ''),
  category: maybe(text),
  side: maybe(oneOf('pure', 'effect')),
  draft: maybe(flag),
})
export type BlockCard = Read<typeof blockCard>

export const quickReply = record({ id: text, label: text, prompt: text })
export type QuickReply = Read<typeof quickReply>

export const queuedTask = record({ blockId: text, side: or(text, '') }, { keepRest: true })

export const artifact = record(
  { title: or(text, ''), media: or(text, ''), size: maybe(number), text: maybe(text) },
  { keepRest: true },
)

export type Artifact = Read<typeof artifact>

export const chatStreamEvent = tagged('type', {
  text: record({ delta: text }),
  suggest: record({ blocks: rows(blockCard) }),
  choices: record({ items: rows(quickReply) }),
  run: record({ tasks: rows(queuedTask) }),
  // Any phase but "start" closes the tool's line.
  tool: record({ phase: or(word<'start' | 'end'>, 'end'), name: text, summary: or(text, '') }),
  artifact: record({ artifact }),
  validation: record({ ok: isTrue, gaps: rows(record({ reason: text })) }),
  // A failure is never dropped, even when it does not say what went wrong.
  error: record({ message: or(filled, 'no_answer') }),
  graph: block({}),
  done: block({}),
})

/** One event of the assistant's answer. */
export type ChatStreamEvent = Read<typeof chatStreamEvent>
