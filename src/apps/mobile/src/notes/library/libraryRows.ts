import type { CloudNote } from '@corvane/core/capture/notes'
import type { CaptureItem } from '@corvane/core/capture/queue'
import { SAVED_LINK_STATUSES, type SavedLink } from '@corvane/core/capture/savedLinks'
import type { Translate } from '../../languages/useT'

export const FILTERS = ['all', 'links', 'notes'] as const
export type Filter = (typeof FILTERS)[number]

export type LibraryRow = { key: string } & (
  | { kind: 'pending'; item: CaptureItem }
  | { kind: 'link'; link: SavedLink }
  | { kind: 'note'; note: CloudNote }
)

/** First all that still has to be sent; then the links and the notes that match the search and the filter. */
export function libraryRows(
  { pending, links, notes }: { pending: CaptureItem[]; links: SavedLink[]; notes: CloudNote[] },
  query: string,
  filter: Filter,
): LibraryRow[] {
  const sought = query.toLowerCase()
  const holds = (...texts: (string | undefined)[]) =>
    !sought || texts.join(' ').toLowerCase().includes(sought)
  const rows = [
    ...pending.map((item): LibraryRow => ({ kind: 'pending', key: `pending ${item.id}`, item })),
    ...(filter === 'notes' ? [] : links)
      .filter(({ url, title, text, author, tags, note }) => holds(url, title, text, author, ...tags, note))
      .map((link): LibraryRow => ({ kind: 'link', key: `link ${link.id}`, link })),
    ...(filter === 'links' ? [] : notes)
      .filter(({ title, text }) => holds(title, text))
      .map((note): LibraryRow => ({ kind: 'note', key: `note ${note.project} ${note.node}`, note })),
  ]
  // What is saved while the pages are being read moves a row on to the next one, where it comes again.
  return [...new Map(rows.map((row) => [row.key, row])).values()]
}

/** A status that a newer service may have is shown as it was sent. */
export function statusText({ status }: SavedLink, t: Translate): string {
  const known = SAVED_LINK_STATUSES.find((one) => one === status)
  return known ? t(`library.status.${known}`) : status
}
