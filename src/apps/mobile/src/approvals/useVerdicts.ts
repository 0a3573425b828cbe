/*
 * Turns the person's verdict or renewal into a request and a toast. `answerAsk` and `answerGate`
 * build a queue entry, a send function and a choice of failure message; `deliver` then sends,
 * queues on a lost network, hides what is settled and tells the outcome. `underWay` is shared by
 * all uses of the hook, so a newer verdict on the same key aborts the older one from any screen.
 * Renewals bypass both `deliver` and the queue.
 */
import { expiryOf } from '@corvane/core/approvals/gates'
import { Refusal } from '@corvane/core/refusal'
import { type GateRequest, NotSent, useAnswerGate, useRenewGate } from '../data/gates'
import { type StringKey, useT } from '../languages/useT'
import { playHaptic } from '../platform/vibration/haptics'
import { ownerScope } from '../session/ownerScope'
import { useApprovalMemory } from './approvalMemory'
import { useAnswerAsk } from './askQueries'
import { type Ask, type AskVerdict, askFailureKey } from './asks'
import {
  askKey,
  type GateVerdict,
  gateKey,
  isGoneFailure,
  isNetworkFailure,
  type QueuedVerdict,
} from './verdictQueue'

/**
 * Keys not listed here get the `neg` tone, including a denial that was delivered.
 */
const GOOD_NEWS: StringKey[] = ['ht.queued', 'ht.accepted', 'ht.renewed']
/**
 * These hide the item and count as out of the person's hands. The keys in `ANSWERED_BEFORE` hide
 * it too, but `deliver` gives false for them.
 */
const DONE: StringKey[] = ['ht.accepted', 'ht.denied', 'ht.rejected']
const ANSWERED_BEFORE: StringKey[] = ['ht.askGone', 'ht.gateGone']

function gateFailureKey(failure: unknown): StringKey {
  if (isGoneFailure(failure)) return 'ht.gateGone'
  const isAway = failure instanceof Refusal && ['node_offline', 'node_unreachable'].includes(failure.code)
  return isAway ? 'ht.machineAway' : 'ht.askFail'
}

/** For each thing, the verdict given last, while it is on its way. The next one ends it, on whichever screen it was given. */
const underWay = new Map<string, AbortController>()

/** What the person can do to an item of the inbox. Each outcome is told in one toast. */
export function useVerdicts(offline: boolean, toast: (message: string, tone: 'pos' | 'neg') => void) {
  const t = useT()
  const askAnswer = useAnswerAsk()
  const gateAnswer = useAnswerGate()
  const renewal = useRenewGate()

  function say(key: StringKey): void {
    if (key === 'ht.accepted') playHaptic('success')
    toast(t(key), GOOD_NEWS.includes(key) ? 'pos' : 'neg')
  }

  /**
   * Sends a verdict, or queues it when the network is lost. A refusal is never queued. Gives whether the verdict is
   * out of the person's hands.
   */
  async function deliver(
    verdict: Omit<QueuedVerdict, 'at'>,
    send: (signal: AbortSignal) => Promise<StringKey>,
    failureKey: (failure: unknown) => StringKey,
  ): Promise<boolean> {
    const { push, hide } = useApprovalMemory.getState()
    const entry: QueuedVerdict = { ...verdict, at: Date.now() }
    const mine = ownerScope()
    const own = new AbortController()
    const earlier = underWay.get(entry.key)
    earlier?.abort()
    underWay.set(entry.key, own)
    // Checked again after each wait, since a newer verdict or a change of person can come in
    // between.
    const isStale = () => mine.ended || own.signal.aborted

    async function outcome(): Promise<StringKey | null> {
      try {
        // When already offline, nothing is tried and the entry goes to `push` without the `tried`
        // mark.
        if (!offline) return await send(own.signal)
      } catch (failure) {
        if (isStale()) return null
        if (!isNetworkFailure(failure)) return failureKey(failure)
        // Unless it surely never left, the verdict may have arrived. The mark lets a later
        // "already answered" be put down to the person's own earlier try.
        entry.tried = !(failure instanceof NotSent)
      }
      return push(entry).then(
        () => 'ht.queued',
        () => 'ht.notKept',
      )
    }

    const key = await outcome()
    // A newer verdict may have taken this place, and its controller must stay.
    if (underWay.get(entry.key) === own) underWay.delete(entry.key)
    if (key === null || isStale()) return false
    // A queued verdict needs no hiding here, because `useBlade` leaves out whatever is in the
    // queue.
    if (DONE.includes(key) || ANSWERED_BEFORE.includes(key)) hide(entry)
    // Cut off on its way, the earlier verdict may have arrived all the same.
    say(earlier && ANSWERED_BEFORE.includes(key) ? 'ht.earlierFirst' : key)
    return DONE.includes(key) || key === 'ht.queued'
  }

  function answerAsk({ id, subject }: Ask, verdict: AskVerdict): Promise<boolean> {
    const send = async (signal: AbortSignal): Promise<StringKey> => {
      // A call that succeeds may still not have settled the ask, so both flags are looked at
      // before the verdict is reported as accepted or denied.
      const { reviewRequired, alreadyAnswered } = await askAnswer.mutateAsync({ ...verdict, id, signal })
      if (reviewRequired) return 'ht.reviewRequired'
      if (alreadyAnswered) return 'ht.askGone'
      return verdict.approved ? 'ht.accepted' : 'ht.denied'
    }
    return deliver({ key: askKey(id), kind: 'ask', id, subject, verdict }, send, askFailureKey)
  }

  async function answerGate(request: GateRequest, verdict: GateVerdict): Promise<boolean> {
    const { nodeId, lane, id, subject } = request
    if (!nodeId) {
      say('ht.askFail')
      return false
    }
    const { approved, changes, contract } = verdict
    const send = async (signal: AbortSignal): Promise<StringKey> => {
      const answer = { lane, id, approved, changes, answer: contract }
      await gateAnswer.mutateAsync({ ...answer, nodeId, signal, shown: request })
      if (approved) return 'ht.accepted'
      return changes ? 'ht.rejected' : 'ht.denied'
    }
    // What the phone's clock calls closed already is for the machine to refuse.
    const expiry = expiryOf(request) ?? 0
    // An expiry five minutes ahead is kept; one from 2020, or none at all (taken as 0), becomes
    // undefined, so the queue does not drop the verdict on that account.
    const expiresAt = expiry > Date.now() ? expiry : undefined
    return deliver(
      {
        key: gateKey(request),
        kind: 'gate',
        id,
        nodeId,
        lane,
        subject,
        verdict,
        expiresAt,
        asked: request.at,
      },
      send,
      gateFailureKey,
    )
  }

  function renewGate({ nodeId, lane, id }: GateRequest): void {
    if (!nodeId) return
    // The scope at the time of the tap decides whether the reply may still be told.
    const mine = ownerScope()
    if (offline) say('ht.offlineRenew')
    else {
      renewal.mutateAsync({ nodeId, lane, id }).then(
        () => mine.ended || say('ht.renewed'),
        (failure) => mine.ended || say(isGoneFailure(failure) ? 'ht.gateGone' : 'ht.askFail'),
      )
    }
  }

  // `busy` follows this hook's own mutations; a flush of the queue sends without them and does not
  // set it.
  return {
    answerAsk,
    answerGate,
    renewGate,
    busy: askAnswer.isPending || gateAnswer.isPending || renewal.isPending,
  }
}
