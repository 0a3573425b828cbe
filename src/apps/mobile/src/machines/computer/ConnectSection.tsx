/*
 * Asks for a pairing code and shows it once it has come. The section keeps no state of its own:
 * the pairing is handed in by the caller and passed on to PairOrder, together with the texts, a
 * way to draw a failure, and a child function that turns the code, its expiry and the install
 * command into a card.
 */
import { Copyable } from '../../controls/cards/cardParts'
import { Hint, Txt } from '../../controls/Txt'
import type { usePairNode } from '../../data/portQueries'
import { useT } from '../../languages/useT'
import { CodeCard, PairOrder } from '../pairCards'
import { describeError } from './describeError'

/** How to connect a computer, and the code for it. */
export function ConnectSection({ pair }: { pair: ReturnType<typeof usePairNode> }) {
  const t = useT()
  // The order's label follows pair.isPending. An empty installCommand leaves out both its hint and
  // its copyable line, while the code and the closing hint stay.
  return (
    <PairOrder
      pair={pair}
      title={t('conn.how')}
      how={
        <>
          {t('conn.how.p1')}
          <Txt font="semibold" color="ink">
            {t('conn.how.strong')}
          </Txt>
          {t('conn.how.p2')}
        </>
      }
      order={t(pair.isPending ? 'conn.gettingCode' : 'conn.getCode')}
      failure={(error) => (
        <Hint role="status" color="neg">
          {describeError(error, t)}
        </Hint>
      )}
    >
      {({ pairCode, expiresAt, installCommand }) => (
        <CodeCard
          title={t('conn.oneTimeCode')}
          expiresAt={expiresAt}
          left={(minutes) => `${minutes} ${t('conn.min')}`}
        >
          <Copyable>{pairCode}</Copyable>
          {installCommand !== '' && (
            <>
              <Hint>{t('conn.runOnPc')}</Hint>
              <Copyable>{installCommand}</Copyable>
            </>
          )}
          <Hint>{t('conn.codeHint')}</Hint>
        </CodeCard>
      )}
    </PairOrder>
  )
}
