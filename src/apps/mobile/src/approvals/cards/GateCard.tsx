import { expiryWords, timeLeft } from '@corvane/core/approvals/expiry'
import { expiryOf, isExpiredGate } from '@corvane/core/approvals/gates'
import { Tag } from '../../controls/cards/cardParts'
import { Caption, Hint } from '../../controls/Txt'
import { useClock } from '../../controls/useClock'
import { Untouched, useInPlace } from '../../controls/useInPlace'
import type { GateRequest } from '../../data/gates'
import { defineCopy } from '../../languages/defineCopy'
import { useT } from '../../languages/useT'
import { Answer, Answers, ApprovalFrame, Fact, Facts, SmallCaps } from './cardPieces'

const CLOCK_MS = 10_000
const ORPHANED = 'orphaned'

const useCopy = defineCopy({
  en: {
    expiry: expiryWords,
    late: 'By the clock of this phone the answer window has closed. You can still answer, or have it asked again.',
  },
  ru: {
    expiry(expiresAt, now) {
      const left = timeLeft(expiresAt, now)
      if (!left?.n) return 'истекает меньше чем через минуту'
      return `истекает через ${left.n} ${{ minute: 'мин', hour: 'ч', day: 'дн.' }[left.unit]}`
    },
    late: 'По часам этого телефона время на ответ вышло. Ответить всё ещё можно, или пусть спросят снова.',
  },
})

interface GateCardProps {
  request: GateRequest
  /** Its place in its list, from 0. */
  position?: { index: number; total: number }
  onApprove: () => void
  onReject: () => void
  onSession?: () => void
  onRenew?: () => void
  busy?: boolean
  compact?: boolean
}

/** A request that a machine holds until the person says yes or no. */
export function GateCard({
  request,
  position,
  onApprove,
  onReject,
  onSession,
  onRenew,
  busy,
  compact,
}: GateCardProps) {
  const t = useT()
  const copy = useCopy()
  const now = useClock(CLOCK_MS)
  const { orphaned, block, class: kind } = request
  const expired = isExpiredGate(request, now)
  // The machine's clock may differ from the phone's: as long as it does not call the request expired itself, it takes
  // an answer, or refuses a late one.
  const isClosed = expired && request.state === 'expired'
  const expiresAt = expiryOf(request)
  const disabled = orphaned || busy
  // "Ask again" gives way to the other answers, which a tap that was on its way must not press.
  const inPlace = useInPlace([String(expired)])
  return (
    <Untouched when={!inPlace}>
      <ApprovalFrame
        kicker={position ? `${position.index + 1}/${position.total}` : 'gate'}
        aside={orphaned && <SmallCaps color="warn">{ORPHANED}</SmallCaps>}
        subject={request.subject}
      >
        <Facts>
          <Fact compact={compact} label={t('ht.who')} value={request.who} />
          <Fact compact={compact} label={t('ht.where')} value={request.machine} />
        </Facts>
        {block || kind ? (
          <Answers>
            {block ? <Tag icon="compute" label={block} tone="neutral" /> : null}
            {kind ? <Tag label={kind} tone="neutral" /> : null}
          </Answers>
        ) : null}
        {orphaned || expired ? (
          <Hint color="warn">{orphaned ? t('ht.orphaned') : isClosed ? t('ht.expired') : copy.late}</Hint>
        ) : (
          expiresAt !== null && <Caption>{copy.expiry(expiresAt, now)}</Caption>
        )}
        {expired && onRenew && (
          <Answers>
            <Answer label={t('ht.askAgain')} disabled={busy} onPress={onRenew} />
          </Answers>
        )}
        {!isClosed && (
          <Answers>
            <Answer label={t('ht.deny')} disabled={disabled} onPress={onReject} />
            {onSession && <Answer label={t('ht.session')} disabled={disabled} onPress={onSession} />}
            <Answer primary label={t('ht.approve')} disabled={disabled} onPress={onApprove} />
          </Answers>
        )}
      </ApprovalFrame>
    </Untouched>
  )
}
