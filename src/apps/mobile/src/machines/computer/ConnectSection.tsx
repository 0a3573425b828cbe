import type { PairOffer } from '@corvane/core/machines/nodes'
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { Card, Copyable, Tag } from '../../controls/cards/cardParts'
import { Unfold } from '../../controls/motion/Unfold'
import { Heading, Hint, Txt } from '../../controls/Txt'
import { useClock } from '../../controls/useClock'
import type { usePairNode } from '../../data/portQueries'
import { useT } from '../../languages/useT'
import { minutesLeft } from '../devicesModel'
import { describeError } from './describeError'

const CLOCK_MS = 30_000

/** How to connect a computer, and the code for it. The request is the screen's, which may move this section. */
export function ConnectSection({ pair }: { pair: ReturnType<typeof usePairNode> }) {
  const t = useT()
  return (
    <View>
      <Card>
        <Heading>{t('conn.how')}</Heading>
        <Hint>
          {t('conn.how.p1')}
          <Txt font="semibold" color="ink">
            {t('conn.how.strong')}
          </Txt>
          {t('conn.how.p2')}
        </Hint>
        <Button
          variant="primary"
          icon="plus"
          label={t(pair.isPending ? 'conn.gettingCode' : 'conn.getCode')}
          disabled={pair.isPending}
          onPress={() => pair.mutate()}
        />
        {pair.isError && (
          <Hint role="status" color="neg">
            {describeError(pair.error, t)}
          </Hint>
        )}
      </Card>
      <Unfold open={Boolean(pair.data)}>
        <View style={styles.below}>{pair.data && <CodeCard offer={pair.data} />}</View>
      </Unfold>
    </View>
  )
}

function CodeCard({ offer }: { offer: PairOffer }) {
  const t = useT()
  const now = useClock(CLOCK_MS)
  return (
    <Card accent>
      <View style={styles.line}>
        <View style={styles.fill}>
          <Heading>{t('conn.oneTimeCode')}</Heading>
        </View>
        <Tag tone="warn" label={`${minutesLeft(offer.expiresAt, now)} ${t('conn.min')}`} />
      </View>
      <Copyable>{offer.pairCode}</Copyable>
      {offer.installCommand !== '' && (
        <>
          <Hint>{t('conn.runOnPc')}</Hint>
          <Copyable>{offer.installCommand}</Copyable>
        </>
      )}
      <Hint>{t('conn.codeHint')}</Hint>
    </Card>
  )
}

const styles = StyleSheet.create({
  below: { paddingTop: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  fill: { flex: 1 },
})
