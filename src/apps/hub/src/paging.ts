import type { Call } from './http'

const PAGE_SIZE = 50

/** The part of a list that the query's `cursor` asks for, and the cursor of the next part if there is one. */
export function pageOf<Item>({ url }: Call, all: Item[]): { items: Item[]; nextCursor?: string } {
  const start = Number(url.searchParams.get('cursor')) || 0
  const end = start + PAGE_SIZE
  return { items: all.slice(start, end), ...(end < all.length && { nextCursor: String(end) }) }
}
