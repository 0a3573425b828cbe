import { useEffect, useState } from 'react'
import type { KnowledgeHit } from '../records'
import { searchKnowledge } from '../search'

const SEARCH_AFTER_MS = 250
const HITS = 6

/** The hits for what is typed, found again when a document comes or goes; null while no search is active. */
export function useHits(typed: string, docCount: number): KnowledgeHit[] | null {
  const [hits, setHits] = useState<KnowledgeHit[] | null>(null)
  useEffect(() => {
    const query = typed.trim()
    // Without documents there is no field in which to clear the search.
    if (!query || docCount === 0) return setHits(null)
    let isWanted = true
    const timer = setTimeout(async () => {
      const found = await searchKnowledge(query, HITS)
      if (isWanted) setHits(found)
    }, SEARCH_AFTER_MS)
    return () => {
      isWanted = false
      clearTimeout(timer)
    }
  }, [typed, docCount])
  return hits
}
