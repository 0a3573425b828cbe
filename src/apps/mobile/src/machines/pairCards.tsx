import type { PairOffer } from '@corvane/core/machines/nodes'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Card, Tag } from '../controls/cards/cardParts'
import { Unfold } from '../controls/motion/Unfold'
import { Heading, Hint } from '../controls/Txt'
import { useClock } from '../controls/useClock'
import type { usePairNode } from '../data/portQueries'
import { minutesLeft } from './devicesModel'

const CLOCK_MS = 30_000

interface PairOrderProps {
  /** The request is the screen's, which may move this part. */
  pair: ReturnType<typeof usePairNode>
  title: string
  how: ReactNode
  /** What the button says. */
  order: string
  failure: (error: Error) => ReactNode
  children: (offer: PairOffer) => ReactNode
}

/** Tells how a machine is connected and asks for a one-time code, which unfolds below. */
export function PairOrder({ pair, title, how, order, failure, children }: PairOrderProps) {
  return (
    <View>
      <Card>
        <Heading>{title}</Heading>
        <Hint>{how}</Hint>
        <Button
          variant="primary"
          icon="plus"
          label={order}
          disabled={pair.isPending}
          onPress={() => pair.mutate()}
        />
        {pair.error && failure(pair.error)}
      </Card>
      <Unfold open={Boolean(pair.data)}>
        <View style={styles.below}>{pair.data && children(pair.data)}</View>
      </Unfold>
    </View>
  )
}

interface CodeCardProps {
  title: string
  expiresAt: number
  /** The words for the minutes that are left. */
  left: (minutes: number) => string
  children: ReactNode
}

/** A one-time code, and how long it lives. */
export function CodeCard({ title, expiresAt, left, children }: CodeCardProps) {
  const now = useClock(CLOCK_MS)
  return (
    <Card accent>
      <View style={styles.head}>
        <View style={styles.title}>
          <Heading>{title}</Heading>
        </View>
        <Tag tone="warn" label={left(minutesLeft(expiresAt, now))} />
      </View>
      {children}
    </Card>
  )
}

const styles = StyleSheet.create({
  below: { paddingTop: 12 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  title: { flex: 1 },
})
