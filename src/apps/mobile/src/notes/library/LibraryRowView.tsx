/*
 * Draws one row of the Library list, in a form chosen by the row's kind. It keeps no state: a tap
 * on a link hands the whole link to the caller, and dropping a waiting one hands over just its id.
 * A note has no tap action of its own; its title and text can be selected instead.
 */
import type { SavedLink } from '@corvane/core/capture/savedLinks'
import { StyleSheet, View } from 'react-native'
import { Caption, Hint, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { Action } from '../Action'
import { NoteOriginal } from '../media/NoteOriginal'
import { Panel } from '../Panel'
import { type LibraryRow, statusText } from './libraryRows'

interface LibraryRowProps {
  row: LibraryRow
  owner: string
  busy: boolean
  onOpen(link: SavedLink): void
  onDrop(id: string): void
}

export function LibraryRowView({ row, owner, busy, onOpen, onDrop }: LibraryRowProps) {
  const t = useT()
  switch (row.kind) {
    case 'pending':
      return (
        <View style={styles.pending}>
          <Hint selectable style={styles.address}>
            {row.item.url}
          </Hint>
          <Action label={t('library.drop')} disabled={busy} onPress={() => onDrop(row.item.id)} />
        </View>
      )
    // An empty title gives way to the address, and an empty provider or status is filtered out, so
    // that no lone dot is left. The tags a and b read "#a #b"; without tags the join is empty and
    // the label for untagged links takes its place.
    case 'link': {
      const { title, url, provider, tags } = row.link
      return (
        <Panel onPress={() => onOpen(row.link)}>
          <Txt font="semibold" size={15} line={21} numberOfLines={3}>
            {title || url}
          </Txt>
          <Hint size={12.5}>{[provider, statusText(row.link, t)].filter(Boolean).join(' · ')}</Hint>
          <Caption color={tags.length ? 'accentText' : 'ink2'}>
            {tags.map((tag) => `#${tag}`).join(' ') || t('library.untagged')}
          </Caption>
        </Panel>
      )
    }
    // The original is shown only for a path under this prefix; a note with another path, or none,
    // has just its words.
    case 'note': {
      const { title, text, path } = row.note
      return (
        <Panel>
          <Caption color="ink2">{t('library.thought')}</Caption>
          {title ? (
            <Txt selectable font="semibold" size={15} line={21}>
              {title}
            </Txt>
          ) : null}
          {text ? (
            <Txt selectable line={21} color="ink1">
              {text}
            </Txt>
          ) : null}
          {path?.startsWith('/api/note-sources/') && <NoteOriginal owner={owner} path={path} />}
        </Panel>
      )
    }
  }
}

const styles = StyleSheet.create({
  pending: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  address: { flex: 1, minWidth: 0 },
})
