/*
 * Puts the feed together as a column: the mascot's lines, the live rows, one approval, the people
 * who wrote and the starter questions. useOneFeed gives the state, rows and people, while useBlade
 * gives the approvals, the first of which gets a card of its own and is taken out of the waiting
 * row. Verdicts go from the card through useVerdicts. What can shift under a finger is watched by
 * one useInPlace, whose result guards both the rows and the approval. Index numbers worked out
 * before drawing set the order in which the parts come in.
 */
import { router, useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AskCard } from '../../approvals/cards/AskCard'
import { GateCard } from '../../approvals/cards/GateCard'
import type { BladeItem } from '../../approvals/order'
import { useBlade } from '../../approvals/useBlade'
import { useVerdicts } from '../../approvals/useVerdicts'
import { gateFace } from '../../approvals/verdictQueue'
import { starterQuestions } from '../../chat/lanes'
import { links } from '../../controls/frame/links'
import type { Toaster } from '../../controls/sheets/useToast'
import { Untouched, useInPlace } from '../../controls/useInPlace'
import { useLang, useT } from '../../languages/useT'
import { ActionChip, ChipLine } from '../ActionChip'
import { LiveCardRows } from './LiveCardRows'
import { withoutFirstApproval } from './liveRows'
import { PeopleCardRows } from './PeopleCardRows'
import { BESIDE_RAIL, BokoSays, OneCard, TimelineRail } from './timelineParts'
import { retryFeed, subjectOf, useOneFeed } from './useOneFeed'

interface TimelineProps {
  onAsk: (question: string) => void
  onToast: Toaster['show']
}

/** What the mascot tells before a chat has begun. */
export function Timeline({ onAsk, onToast }: TimelineProps) {
  const t = useT()
  const lang = useLang()
  const { state, live, people, now } = useOneFeed()
  const { items, offline } = useBlade()
  // What is being answered stays, also when something more pressing comes.
  const [answering, setAnswering] = useState('')
  // The inner function is the cleanup, so the choice is dropped when the screen loses focus. The
  // empty dependency list matters: a new callback with each render would run the cleanup each time
  // and forget the answer in hand.
  useFocusEffect(useCallback(() => () => setAnswering(''), []))
  // Falls back to the first item when nothing is being answered or the item has gone from the
  // list, so an outdated id does no harm.
  const first = items.find(({ id }) => id === answering) ?? items[0]
  // With items A, B, C and B being answered, B is the first and A the second: the next in line is
  // sought from the top, not after B.
  const second = items.find((item) => item !== first)
  // Called here and not in Approval, whose key is the face: a new face mounts a new card, but what
  // this hook holds stays.
  const verdicts = useVerdicts(offline, onToast)
  const rows = first ? withoutFirstApproval(live, second ? subjectOf(second) : null) : live
  // Also what comes where nothing was moves the rest: a tap on a starter question would approve something.
  const face = first?.kind === 'gate' ? gateFace(first.request) : (first?.id ?? '')
  // The people card is not in the list, as it stands beneath the rows and the approval and cannot
  // move them.
  const inPlace = useInPlace([state, ...rows.map(({ key }) => key), face])

  const hasRows = rows.length > 0
  const hasPeople = people.rows.length > 0
  // Quiet needs the state "ready": with any other state the mascot has already said something in
  // that place.
  const isQuiet = state === 'ready' && !hasRows && !first && !hasPeople
  // Positions in the staggered entrance. A line takes one, a line with a card two; the next line enters with that card.
  const liveAt = state === 'ready' ? 0 : 1
  const approvalAt = liveAt + (hasRows ? 2 : 0)
  const peopleAt = approvalAt + (first ? 1 : 0)
  const closingAt = peopleAt + (hasPeople ? 2 : 0) + (isQuiet ? 1 : 0)

  // Rows, approval and people do not depend on the state: the feed brings them with each state, so
  // what is known still shows beneath a message of failure.
  return (
    <View style={styles.column}>
      <TimelineRail />
      {state !== 'ready' && <BokoSays>{t(`one.say.${state}`)}</BokoSays>}
      {state === 'failed' && (
        <ChipLine style={styles.beside}>
          <ActionChip label={t('chat.retry')} onPress={() => void retryFeed()} />
        </ChipLine>
      )}
      {hasRows && (
        <>
          <BokoSays index={liveAt}>{t('one.say.now')}</BokoSays>
          <OneCard
            icon="clock"
            cap={t('one.cap.live')}
            live={rows.some(({ tone, kind }) => tone === 'live' || kind === 'call')}
            index={liveAt + 2}
          >
            <Untouched when={!inPlace}>
              <LiveCardRows rows={rows} now={now} />
            </Untouched>
          </OneCard>
        </>
      )}
      {first && (
        <>
          <BokoSays index={approvalAt}>{t('one.say.needs')}</BokoSays>
          <View style={styles.beside}>
            <Untouched when={!inPlace}>
              <Approval key={face} item={first} verdicts={verdicts} onWrite={() => setAnswering(first.id)} />
            </Untouched>
          </View>
        </>
      )}
      {hasPeople && (
        <>
          <BokoSays index={peopleAt}>{t('one.say.people')}</BokoSays>
          <OneCard icon="chat" cap={t('one.cap.bokonet', { n: people.unread })} index={peopleAt + 2}>
            <PeopleCardRows card={people} now={now} />
          </OneCard>
        </>
      )}
      {isQuiet && <BokoSays>{t('one.say.quiet')}</BokoSays>}
      <BokoSays index={closingAt}>{t('one.say.ask')}</BokoSays>
      <ChipLine style={styles.beside}>
        {starterQuestions(lang === 'ru').map((question) => (
          <ActionChip key={question} label={question} onPress={() => onAsk(question)} />
        ))}
        <ActionChip label={`✈ ${t('knowledge.open')}`} onPress={() => router.push('/knowledge')} />
      </ChipLine>
    </View>
  )
}

interface ApprovalProps {
  item: BladeItem
  verdicts: ReturnType<typeof useVerdicts>
  /**
   * Called by an ask card only; it pins the item as the one being answered, so a more pressing one
   * does not replace it.
   */
  onWrite: () => void
}

/**
 * Chooses the card by the item's kind and ties its buttons to the shared verdicts. `busy` is one
 * value for whichever card is shown, not one per item.
 */
function Approval({ item, verdicts, onWrite }: ApprovalProps) {
  const { answerAsk, answerGate, renewGate, busy } = verdicts
  if (item.kind === 'ask') {
    const { ask } = item
    return (
      <AskCard
        compact
        ask={ask}
        busy={busy}
        onVerdict={(verdict) => answerAsk(ask, verdict)}
        onWrite={onWrite}
        onReview={() => router.push(links.approvals({ ask: ask.id }))}
      />
    )
  }
  // The return above leaves only the kind with a request, and TypeScript relies on that order
  // here.
  const { request } = item
  return (
    <GateCard
      compact
      request={request}
      busy={busy}
      onApprove={() => answerGate(request, { approved: true })}
      onReject={() => answerGate(request, { approved: false })}
      onRenew={() => renewGate(request)}
    />
  )
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  beside: { marginLeft: BESIDE_RAIL },
})
