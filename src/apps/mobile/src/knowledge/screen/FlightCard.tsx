/*
 * Draws a checklist of what answering offline needs, fed by two stores, one for the local chat
 * model and one for the knowledge library. Pressing a button starts an install and keeps no state
 * here: progress comes back through the same stores, relabels and locks the button, and finally
 * ticks the row. Where the local model's phase is 'unavailable', only the books row and a caption
 * are drawn.
 */
import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Card } from '../../controls/cards/cardParts'
import { alpha } from '../../controls/colour'
import { Caption, Heading, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { Action } from '../../models/Action'
import { DEFAULT_LOCAL_MODEL } from '../../models/builtInModels'
import { recommendedLocalModel } from '../../models/catalogue'
import { installLocalModel, useLocalLLM } from '../../models/localLLM'
import { useTheme } from '../../theme/useTheme'
import { installEmbeddingModel } from '../embedding'
import { useKnowledge } from '../knowledgeStore'

interface RowProps {
  label: string
  done: boolean
  optional?: boolean
  /** The button that gets it done. */
  children?: ReactNode
}

/**
 * The mark depends on `done` first, so `optional` only changes an open row: '·' instead of '○'. A
 * finished row drops its button even when one is passed in.
 */
function Row({ label, done, optional = false, children }: RowProps) {
  return (
    <View style={styles.row}>
      <View style={styles.what}>
        <Txt font="semibold" line={20} align="center" color={done ? 'pos' : 'ink3'} style={styles.mark}>
          {done ? '✓' : optional ? '·' : '○'}
        </Txt>
        <Txt line={20} color="ink1" style={styles.label}>
          {label}
        </Txt>
      </View>
      {!done && children ? <View style={styles.action}>{children}</View> : null}
    </View>
  )
}

/** Whether the phone can answer from the library without a network, and the way to what is missing. */
export function FlightCard({ onChooseModel }: { onChooseModel(id: string): void }) {
  const t = useT()
  const theme = useTheme()
  const supported = useLocalLLM(({ phase }) => phase !== 'unavailable')
  const hasModel = useLocalLLM(({ installed }) => installed.length > 0)
  // Null means that no download runs, and 0 is a download that has just begun, so the button
  // compares with null instead of testing for truth. A progress of 0.256 gives 26.
  const modelPct = useLocalLLM(({ downloading, progress }) =>
    downloading ? Math.round(progress * 100) : null,
  )
  const hasEmbed = useKnowledge(({ embed }) => embed.installed)
  const embedPct = useKnowledge(({ embed }) => (embed.downloading ? Math.round(embed.progress * 100) : null))
  const docCount = useKnowledge(({ docs }) => docs.length)

  // The id is handed on before the install starts, whether or not the install succeeds later.
  // Nothing waits for the install here, and without a recommendation the default model is taken.
  const getModel = () => {
    const id = recommendedLocalModel()?.id ?? DEFAULT_LOCAL_MODEL
    onChooseModel(id)
    void installLocalModel(id)
  }

  // Both branches below show this row, but at different places, so it is built once.
  const books = <Row label={t('flight.books', { n: docCount })} done={docCount > 0} />
  return (
    <Card edge={hasModel ? alpha(theme.pos, 0.5) : undefined}>
      <Heading aria-level={2} size={15}>{`✈ ${t('flight.title')}`}</Heading>
      {supported ? (
        <>
          <Row label={t('flight.chatModel')} done={hasModel}>
            <Action
              primary
              label={modelPct === null ? t('flight.getChat') : t('flight.downloading', { pct: modelPct })}
              disabled={modelPct !== null}
              onPress={getModel}
              onLongPress={() => router.push('/local-models')}
            />
          </Row>
          <Row label={t('flight.embedModel')} done={hasEmbed} optional>
            <Action
              label={embedPct === null ? t('flight.getEmbed') : t('flight.downloading', { pct: embedPct })}
              disabled={embedPct !== null}
              onPress={installEmbeddingModel}
            />
          </Row>
          {books}
          <Row label={t(hasModel ? 'flight.offline' : 'flight.offlineNo')} done={hasModel} />
        </>
      ) : (
        <>
          {books}
          <Caption line={17}>{t('flight.webOnly')}</Caption>
        </>
      )}
    </Card>
  )
}

/**
 * The action's margin of 24 is the mark's minimum width of 16 plus the gap of 8, so a button that
 * wraps starts under the label.
 */
const styles = StyleSheet.create({
  // A button that leaves its label too little room goes below it.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', rowGap: 8 },
  action: { marginLeft: 24 },
  what: { flexGrow: 1, flexBasis: 170, flexDirection: 'row', gap: 8 },
  mark: { minWidth: 16 },
  label: { flex: 1 },
})
