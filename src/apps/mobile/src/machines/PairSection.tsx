import type { PairOffer } from '@corvane/core/machines/nodes'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { Card, Copyable, Note, pairStyles, Tag } from '../controls/cards/cardParts'
import { Unfold } from '../controls/motion/Unfold'
import { Heading, Hint } from '../controls/Txt'
import { useClock } from '../controls/useClock'
import type { usePairNode } from '../data/portQueries'
import { copyText } from '../platform/clipboard'
import { COPY } from './devicesCopy'
import { errorText, installTargets, minutesLeft } from './devicesModel'

const CLOCK_MS = 30_000

/** The first step of pairing a new machine: a one-time code, and the line to run there. The request is the screen's. */
export function PairSection({ pair }: { pair: ReturnType<typeof usePairNode> }) {
  return (
    <View>
      <Card>
        <Heading>{COPY.pair}</Heading>
        <Hint>{COPY.pairHow}</Hint>
        <Button
          variant="primary"
          icon="plus"
          label={pair.isPending ? COPY.gettingLine : COPY.getLine}
          disabled={pair.isPending}
          onPress={() => pair.mutate()}
        />
        {pair.isError && <Note tone="warn">{errorText(pair.error)}</Note>}
      </Card>
      <Unfold open={Boolean(pair.data)}>
        <View style={styles.below}>{pair.data && <PairCard offer={pair.data} />}</View>
      </Unfold>
    </View>
  )
}

type Copied = 'line' | 'code' | 'refused' | null

/** A pairing offer, to be carried to the new machine. */
export function PairCard({ offer }: { offer: PairOffer }) {
  const now = useClock(CLOCK_MS)
  const targets = installTargets(offer)
  const [chosenId, setChosenId] = useState(targets[0]?.id ?? 'unix')
  const [copied, setCopied] = useState<Copied>(null)
  const shown = targets.find(({ id }) => id === chosenId) ?? targets[0]
  if (!shown) {
    return <Note tone="warn">{COPY.noLine}</Note>
  }

  const copy = async (what: 'line' | 'code', text: string) => {
    try {
      await copyText(text)
      setCopied(what)
    } catch {
      setCopied('refused')
    }
  }

  return (
    <Card accent>
      <View style={styles.line}>
        <View style={styles.fill}>
          <Heading>{COPY.code}</Heading>
        </View>
        <Tag tone="warn" label={COPY.minutes(minutesLeft(offer.expiresAt, now))} />
      </View>
      {offer.space && <Hint>{COPY.willJoin(offer.space.name)}</Hint>}
      {targets.length > 1 ? (
        <View style={styles.line}>
          {targets.map(({ id, label }) => (
            <Chip key={id} label={label} selected={id === shown.id} onPress={() => setChosenId(id)} />
          ))}
        </View>
      ) : (
        <Hint>{COPY.runOn(shown.label)}</Hint>
      )}
      <Copyable>{shown.command}</Copyable>
      <View style={pairStyles.line}>
        <Button
          variant="primary"
          icon="attach"
          label={COPY.copyLine}
          style={pairStyles.button}
          onPress={() => void copy('line', shown.command)}
        />
        <Button
          variant="ghost"
          icon="attach"
          label={COPY.copyCode}
          style={pairStyles.button}
          onPress={() => void copy('code', offer.pairCode)}
        />
      </View>
      {copied === 'refused' ? (
        <Hint role="status" color="warn">
          {COPY.refused}
        </Hint>
      ) : (
        copied && (
          <Hint role="status" color="pos">
            {COPY.copied(copied)}
          </Hint>
        )
      )}
      <Hint>{COPY.codeLife}</Hint>
    </Card>
  )
}

const styles = StyleSheet.create({
  below: { paddingTop: 12 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  fill: { flex: 1 },
})
