/*
 * Carries out the requests that the phone can meet without a model: saving a note and searching
 * the library. The turn shows the tool as running, and when the work is over the same element is
 * marked done and the outcome follows it. The helpers only return elements; `runLocalTool` alone
 * writes them.
 */
import { addNote } from '../../knowledge/adding'
import type { LocalIntent } from '../../knowledge/intents'
import { useKnowledge } from '../../knowledge/knowledgeStore'
import { sourceRefs } from '../../knowledge/prompt'
import type { KnowledgeHit } from '../../knowledge/records'
import { searchKnowledge } from '../../knowledge/search'
import { getLang, t } from '../../languages/useT'
import type { TurnElement } from '../chatTurns'
import { type Patch, withToolsDone } from './reply'

const EXCERPT_LENGTH = 220

/** Saves a note to the phone's library, or searches it, and tells the outcome in the mascot's turn. */
export async function runLocalTool(intent: LocalIntent, patch: Patch): Promise<void> {
  const name = intent.tool
  const summary = intent.tool === 'save_note' ? name : `${name} · ${intent.query}`
  patch((elements) => [...elements, { k: 'tool', name, summary, done: false }])
  const outcome = await (intent.tool === 'save_note' ? saveNote(intent.text) : search(intent.query))
  // Builds on the elements as they are now, not on those from before the wait.
  patch((elements) => [...withToolsDone(elements), ...outcome])
}

async function saveNote(text: string): Promise<TurnElement[]> {
  try {
    const docId = await addNote(text)
    // The title is read back from the store by the new id, and stays empty if no such document is
    // found there.
    const title = useKnowledge.getState().docs.find(({ id }) => id === docId)?.title ?? ''
    return [
      { k: 'text', h: t('chat.noteSaved', getLang(), { title }) },
      { k: 'sources', items: [{ docId, ord: 0, title, label: '' }] },
    ]
  } catch {
    return [{ k: 'text', h: t('chat.noteFailed', getLang()) }]
  }
}

function lineOf({ title, label, text }: KnowledgeHit, index: number): string {
  // Whitespace is collapsed before the cut, so line breaks neither use up the 220 characters nor
  // split the numbered entry.
  const excerpt = text.replace(/\s+/g, ' ').slice(0, EXCERPT_LENGTH)
  return `${index + 1}. **${title}**${label ? ` (${label})` : ''}: ${excerpt}…`
}

async function search(query: string): Promise<TurnElement[]> {
  const hits = await searchKnowledge(query, 4)
  if (hits.length === 0) return [{ k: 'text', h: t('chat.searchNone', getLang()) }]
  return [
    { k: 'text', h: [t('chat.searchFound', getLang()), ...hits.map(lineOf)].join('\n\n') },
    { k: 'sources', items: sourceRefs(hits) },
  ]
}
