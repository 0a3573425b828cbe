/*
 * Shows what waits for a verdict as one list and sends what the person decides. `useBlade` brings
 * the asks, the gates and the network state, `inboxRows` flattens them into rows, and `drawRow`
 * picks the card for each; the cards answer through `useVerdicts`. Presses are ignored until the
 * screen has focus and its rows have stood still, so that a tap cannot hit a card that has just
 * slid under the finger. Denying a gate takes a detour through a sheet for the reason, while an
 * ask is answered from its card.
 */
import { router, useFocusEffect, useIsFocused } from 'expo-router'
import { useCallback, useEffect, useRef, useState } from 'react'
import { Screen } from '../controls/frame/Screen'
import type { ListHandle } from '../controls/frame/scrolling/ScreenList'
import { Field } from '../controls/inputs/Field'
import { ConfirmSheet } from '../controls/sheets/ConfirmSheet'
import { useToast } from '../controls/sheets/useToast'
import { Untouched, useInPlace } from '../controls/useInPlace'
import { EFFECTS_LANE, type GateRequest } from '../data/gates'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useT } from '../languages/useT'
import { useOwnerScope } from '../session/ownerScope'
import { useTyped } from '../session/typed'
import { useApprovalMemory } from './approvalMemory'
import { AskCard } from './cards/AskCard'
import { GateCard } from './cards/GateCard'
import { visibleWords } from './gatewayAction'
import { NoLaneCard, NothingToAnswer, OfflinePanel, QueuedRow, SectionCap } from './inboxPieces'
import { type InboxRow, inboxRows } from './inboxRows'
import { useBlade } from './useBlade'
import { useLinkedAsk } from './useLinkedAsk'
import { useVerdicts } from './useVerdicts'
import { gateFace } from './verdictQueue'

const ABOVE_LINKED_CARD = 12

/** Changes with what a row asks. */
function faceOf(row: InboxRow): string {
  // As JSON the parts keep their borders: subject "a b" with an empty body differs from subject
  // "a" with body "b", which plain joining could mix up. Other changes to the ask do not hold
  // presses back.
  if (row.kind === 'ask') return JSON.stringify([row.key, row.ask.subject, row.ask.body])
  return row.kind === 'gate' ? gateFace(row.request) : row.key
}

/** Everything that waits for the person's verdict, in full. What one owner typed does not reach the next. */
export const ZavivEdodScreen = () => <Inbox key={useOwnerScope().id} />

/**
 * The owner's id is its key, so another owner gets a fresh mount: no open sheet and no state left
 * from the one before.
 */
function Inbox() {
  const t = useT()
  const toast = useToast()
  const { show } = toast
  const { node } = useAutoSelectNode()
  const blade = useBlade()
  const { answerAsk, answerGate, renewGate, busy } = useVerdicts(blade.offline, show)
  // Holds the request itself and not its place in the list, so the sheet answers what was pressed
  // even if the rows change behind it.
  const [denying, setDenying] = useState<GateRequest | null>(null)
  const [changes, setChanges] = useTyped('changes', '')

  const isFocused = useIsFocused()
  const notice = useApprovalMemory((memory) => memory.notice)
  // A notice that comes while another screen is in front stays in the store and is shown on
  // return. Clearing it right after showing keeps it from appearing twice.
  useEffect(() => {
    if (!notice || !isFocused) return
    show(t(`ht.notice.${notice.kind}`, { n: notice.count }), notice.kind === 'sent' ? 'pos' : 'neg')
    useApprovalMemory.getState().say(null)
  }, [notice, isFocused, show, t])

  const rows = inboxRows(blade)
  // On a slow phone a second tap on what opens this screen lands on a card that has just come.
  const [isOpen, setOpen] = useState(false)
  // Leaving the screen sets the flag back, so each return starts with presses held. The callback
  // must stay the same between renders, or the effect would run again on every one.
  useFocusEffect(
    useCallback(() => {
      setOpen(true)
      return () => setOpen(false)
    }, []),
  )
  // A row that comes, goes, moves or changes its face alters this list and starts the wait again.
  // `isOpen` is part of it so that opening the screen counts as a change even when the rows are
  // the old ones.
  const inPlace = useInPlace([
    // The panel above the list moves it too.
    JSON.stringify([isOpen, blade.offline, rows.length > 0]),
    ...rows.map(faceOf),
  ])
  const spotlight = useLinkedAsk(blade, () => show(t('ht.askGone')))
  // -1 when no row is marked or the ask is not in the list, hence the checks for `>= 0`. Captions
  // count as rows, so the index fits the list as it is drawn.
  const spotlitRow = rows.findIndex((row) => row.kind === 'ask' && row.ask.id === spotlight)
  const list = useRef<ListHandle>(null)
  const [isLaidOut, setLaidOut] = useState(false)
  // A link scrolls the list as it marks its card. The end of the mark moves nothing.
  const isStill = useInPlace(isLaidOut && spotlitRow >= 0 ? [] : ['still'])
  // Scrolling has to wait until the list reports visible rows. A new index, say when a gate
  // appears above the linked card, scrolls again.
  useEffect(() => {
    if (isLaidOut && spotlitRow >= 0) list.current?.scrollToIndex(spotlitRow, ABOVE_LINKED_CARD)
  }, [isLaidOut, spotlitRow])

  // The sheet closes before the answer is sent. A reason of blanks goes out as none.
  const deny = async (request: GateRequest) => {
    setDenying(null)
    const isTaken = await answerGate(request, { approved: false, changes: changes.trim() || undefined })
    // The person may already be typing a reason for the next gate while this one is on its way.
    // Only the text that was sent is cleared: if "too big" went out and the field now says "wrong
    // branch", it stays.
    if (isTaken) setChanges((now) => (now === changes ? '' : now))
  }

  const drawRow = (row: InboxRow) => {
    switch (row.kind) {
      case 'caption':
        return <SectionCap text={t(row.text)} />
      case 'ask':
        return (
          <AskCard
            ask={row.ask}
            busy={busy}
            spotlight={row.ask.id === spotlight}
            onVerdict={(verdict) => answerAsk(row.ask, verdict)}
          />
        )
      case 'gate': {
        const { request, index } = row
        // Approves for the session and not just this once. The card gets it for gates of the
        // effects lane alone.
        const allowSession = () => answerGate(request, { approved: true, contract: 'session' })
        return (
          <GateCard
            // What a machine asks anew under the same id takes no key that was meant for the old request.
            key={gateFace(request)}
            request={request}
            position={{ index, total: blade.gate.length }}
            busy={busy}
            onApprove={() => answerGate(request, { approved: true })}
            onReject={() => setDenying(request)}
            onSession={request.lane === EFFECTS_LANE ? allowSession : undefined}
            onRenew={() => renewGate(request)}
          />
        )
      }
      case 'noLane':
        return <NoLaneCard />
      case 'queued':
        return <QueuedRow entry={row.entry} />
    }
  }

  // While a load runs with nothing counted yet, the placeholder stands in for whatever rows there
  // are. Without a network the rows are drawn even at a total of 0.
  const { total, loading, offline, asksFailed } = blade
  return (
    <Screen
      kind="tab"
      divider
      testID="approvals-screen"
      title={t('ht.title')}
      subtitle={total > 0 ? `${t('ht.queue')}: ${total}` : node ? node.name || node.id : t('ht.cloudOnly')}
      onBack={isFocused && router.canGoBack() ? () => router.back() : null}
      header={offline && <OfflinePanel staleAt={blade.staleAt} />}
      toast={toast}
    >
      {rows.length === 0 || (loading && !offline && total === 0) ? (
        <NothingToAnswer loading={loading} offline={offline} asksFailed={asksFailed} />
      ) : (
        <Screen.List
          ref={list}
          data={rows}
          keyOf={({ key }) => key}
          kindOf={({ kind }) => kind}
          row={(row) => <Untouched when={!isOpen || !inPlace || !isStill}>{drawRow(row)}</Untouched>}
          onViewableItemsChanged={() => setLaidOut(true)}
        />
      )}
      {denying && (
        <ConfirmSheet
          title={t('ht.rejectReason')}
          text={visibleWords(denying.subject)}
          confirmLabel={t('ht.changesSend')}
          tone="neg"
          onConfirm={() => void deny(denying)}
          onClose={() => setDenying(null)}
        >
          <Field
            multiline
            autoFocus
            value={changes}
            onChangeText={setChanges}
            placeholder={t('ht.changesPh')}
          />
        </ConfirmSheet>
      )}
    </Screen>
  )
}
