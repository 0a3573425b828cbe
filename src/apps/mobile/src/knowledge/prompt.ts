import type { KnowledgeHit, SourceRef } from './records'

/** The characters of passage text that one prompt may carry. */
export const CONTEXT_BUDGET = 3600

/** The best hits, up to the first that does not fit. The very first is cut rather than dropped. */
export function fitHits(hits: readonly KnowledgeHit[], budget = CONTEXT_BUDGET): KnowledgeHit[] {
  const kept: KnowledgeHit[] = []
  let used = 0
  for (const hit of hits) {
    used += hit.text.length
    if (used > budget) return kept.length > 0 ? kept : [{ ...hit, text: hit.text.slice(0, budget) }]
    kept.push(hit)
  }
  return kept
}

export function knowledgeBlock(hits: readonly KnowledgeHit[]): string {
  if (hits.length === 0) return ''
  return [
    "Passages from the person's own library on this phone, found for this question:",
    ...hits.map(
      ({ title, label, text }, index) => `[${index + 1}] ${title}${label && ` (${label})`}:\n${text}`,
    ),
    'Answer from these passages when they are relevant and cite them like [1]. If they do not answer the question, say so briefly and answer from general knowledge, marking that part as not from the library.',
  ].join('\n\n')
}

export const withKnowledge = (system: string, hits: readonly KnowledgeHit[]): string =>
  [system, knowledgeBlock(hits)].filter(Boolean).join('\n\n')

export const sourceRefs = (hits: readonly KnowledgeHit[]): SourceRef[] =>
  hits.map(({ docId, ord, title, label }) => ({ docId, ord, title, label }))
