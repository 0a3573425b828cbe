/*
 * Draws the two kinds of row in the library list: a document with its facts and delete button, and
 * a search hit that opens its passage. Neither keeps state of its own: whether a delete is being
 * confirmed comes from the list's owner, and embedding progress from the store.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { Card } from '../../controls/cards/cardParts'
import { links } from '../../controls/frame/links'
import { Press } from '../../controls/Press'
import { Caption, Hint, Txt } from '../../controls/Txt'
import { keyInBrowser, useInPlace } from '../../controls/useInPlace'
import { useT } from '../../languages/useT'
import { Action } from '../../models/Action'
import { useKnowledge } from '../knowledgeStore'
import type { KnowledgeDoc, KnowledgeHit } from '../records'

/**
 * Units are decimal: 1234567 bytes give '1.2 MB'. A file of 300 bytes would round to 0, so it is
 * raised to '1 KB'.
 */
const sizeText = (bytes: number) =>
  bytes >= 1e6 ? `${(bytes / 1e6).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / 1000))} KB`

interface DocRowProps {
  doc: KnowledgeDoc
  /** The next press deletes it. */
  confirming: boolean
  /**
   * Called on the first press as well as the second; the owner decides whether it asks or deletes.
   */
  onDelete(): void
}

export function DocRow({ doc, confirming, onDelete }: DocRowProps) {
  const t = useT()
  // The second tap of a double tap would delete it unasked.
  const inPlace = useInPlace([confirming ? 'delete' : 'ask'])
  // Stays null for rows that the job is not about, so its steps redraw only the row concerned.
  // With 3 of 8 done it gives 38, and the lower bound of 1 avoids dividing by a total of 0.
  const pct = useKnowledge(({ job }) =>
    job?.phase === 'embedding' && job.docId === doc.id
      ? Math.round((job.done / Math.max(1, job.total)) * 100)
      : null,
  )
  // Vectors are counted from the first passage on, so reaching the number of chunks means that
  // none is without one. A document with no chunks does not count as embedded, although 0 >= 0.
  const isEmbedded = doc.chunks > 0 && doc.vectors >= doc.chunks
  const facts = [
    t(`knowledge.kind.${doc.kind}`),
    sizeText(doc.bytes),
    t('knowledge.chunks', { n: doc.chunks }),
    pct === null
      ? t(isEmbedded ? 'knowledge.embedded' : 'knowledge.indexed')
      : t('knowledge.embedding', { pct }),
  ]
  return (
    <Card name={doc.title}>
      <View style={styles.doc}>
        <View style={styles.texts}>
          <Txt numberOfLines={2} font="semibold" size={14.5} line={20}>
            {doc.title}
          </Txt>
          <Caption line={17}>{facts.join(' · ')}</Caption>
        </View>
        <Action
          key={keyInBrowser(confirming ? 'delete' : 'ask')}
          label={t('knowledge.delete')}
          primary={confirming}
          onPress={inPlace ? onDelete : null}
        />
      </View>
    </Card>
  )
}

/**
 * The press puts the document and position into the route, from which `KnowledgeScreen` picks the
 * passage to show. An empty label leaves the title alone, without a separator.
 */
export function HitRow({ hit: { docId, ord, title, label, text } }: { hit: KnowledgeHit }) {
  return (
    <Press
      role="link"
      onPress={() => router.push(links.knowledge({ doc: docId, ord }))}
      style={({ pressed }) => [styles.hit, pressed && styles.pressed]}
    >
      <Card>
        <View style={styles.hitTexts}>
          <Txt numberOfLines={2} font="semibold" size={13} line={18} color="accentText">
            {label ? `${title} · ${label}` : title}
          </Txt>
          {/* Without line breaks, so that blank lines do not use up the four lines that are shown. */}
          <Hint numberOfLines={4} color="ink1">
            {text.replace(/\s+/g, ' ')}
          </Hint>
        </View>
      </Card>
    </Press>
  )
}

const styles = StyleSheet.create({
  doc: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, gap: 3 },
  hit: { borderRadius: 18 },
  hitTexts: { gap: 6 },
  pressed: { opacity: 0.8 },
})
