/*
 * Gathers what the app already knows of calls, agents, runs, approvals and talk into one feed. The
 * raw signals go through liveRows and peopleCard, and then a chain of checks chooses the state.
 * The order of the checks counts: being signed out and trouble with the machines come before
 * anything found, and anything found comes before loading and failure. Rows, people and time are
 * returned with each state, so a caller can show them beside a message.
 */
import type { UseQueryResult } from '@tanstack/react-query'
import { visibleWords } from '../../approvals/gatewayAction'
import type { BladeItem } from '../../approvals/order'
import { useBlade } from '../../approvals/useBlade'
import { useCaller } from '../../calls/callInHand'
import { useClock } from '../../controls/useClock'
import { useNodes } from '../../data/portQueries'
import { queryClient } from '../../data/queryClient'
import { qk } from '../../data/queryKeys'
import { useFleetRuns } from '../../data/runQueries'
import { isUnread } from '../../data/standingFailure'
import { useAutoSelectNode } from '../../data/useAutoSelectNode'
import { useT } from '../../languages/useT'
import { useFleetAgents } from '../../machines/fleetAgents'
import { useSession } from '../../session/sessionStore'
import { otherOf } from '../../talk/talkRows'
import type { TalkState } from '../../talk/talkState'
import { useTalk } from '../../talk/talkStore'
import { useTalkRows } from '../../talk/useTalkRows'
import { type LiveRow, liveRows } from './liveRows'
import { type PeopleCard, peopleCard } from './peopleCard'

const TICK_MS = 30_000
/**
 * A call row shows its running time in seconds, so during a call the clock must tick each second.
 */
const CALL_TICK_MS = 1000

export interface OneFeed {
  /** "failed": it is not known what is going on. */
  state: 'signedOut' | 'noMachine' | 'loading' | 'failed' | 'ready'
  live: LiveRow[]
  people: PeopleCard
  now: number
}

export const subjectOf = (item: BladeItem): string =>
  visibleWords((item.kind === 'ask' ? item.ask : item.request).subject ?? '')

/** The name of whom the person is talking to; empty when it is not known. */
function partnerName({ active, selfId, roster, conversations }: TalkState): string {
  // Without a call there is no partner. This runs as a selector of the talk store and returns a
  // plain string, so the same name compares as equal.
  if (!active) return ''
  // The partner is the other end of the call: whoever was called if the person placed it, else the
  // caller.
  const id = active.call.from === selfId ? active.call.to : active.call.from
  // The roster comes first; failing that, the title of the conversation with the same person is
  // used.
  return roster.get(id) || [...conversations.values()].find((one) => otherOf(one, selfId) === id)?.title || ''
}

/** Asks again for all that could not be loaded. */
export const retryFeed = (): Promise<void> =>
  queryClient.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' })

/** Not once it has failed: the words would change with each poll. */
const isFirstAsked = ({ isLoading, errorUpdateCount }: UseQueryResult) => isLoading && errorUpdateCount === 0

/** What is going on around the person. It starts no poll of its own. */
export function useOneFeed(): OneFeed {
  const t = useT()
  const { isSignedIn } = useSession()
  const nodes = useNodes()
  const { node } = useAutoSelectNode()
  // When signed out, or before a machine is selected, null is passed in place of a machine's id.
  const runs = useFleetRuns(isSignedIn ? (node?.id ?? null) : null)
  const agents = useFleetAgents(null)
  const { items, total, loading, asksFailed } = useBlade()
  const people = peopleCard(useTalkRows())
  const active = useTalk((talk) => talk.active)
  const caller = useCaller()
  const partner = useTalk(partnerName)
  const now = useClock(active ? CALL_TICK_MS : TICK_MS)

  // A null caller means that nothing rings, while an empty one rings without a known name and gets
  // the word for a teammate. The machine's id goes before the agent's, so equal ids on two
  // machines stay apart.
  const live = liveRows({
    now,
    ringing: caller === null ? null : { from: caller || t('talk.teammate') },
    call: active && { with: partner || t('talk.teammate'), since: active.call.startedAt },
    agents: (agents.data ?? []).map(({ machineId, id, status, title, project, machineName }) => ({
      id: `${machineId}:${id}`,
      status,
      title: title || project,
      machineName,
    })),
    runs: runs.data ?? [],
    waiting: { count: total, title: items[0] ? subjectOf(items[0]) : '' },
  })

  const feed = { live, people, now }
  if (!isSignedIn) return { state: 'signedOut', ...feed }
  if (isUnread(qk.nodes, nodes)) return { state: 'failed', ...feed }
  if (nodes.data?.length === 0) return { state: 'noMachine', ...feed }
  // Anything to show makes the feed ready, even while other sources still load or have failed.
  if (live.length > 0 || people.rows.length > 0) return { state: 'ready', ...feed }
  if (nodes.isPending || isFirstAsked(runs) || isFirstAsked(agents) || loading)
    return { state: 'loading', ...feed }
  // Reached only with nothing to show. Agents count as known if there is data, even after a later
  // error, or if no error has occurred. Otherwise an empty feed would wrongly pass for a quiet
  // one.
  const isKnown = !asksFailed && (agents.data || agents.errorUpdateCount === 0)
  return { state: isKnown ? 'ready' : 'failed', ...feed }
}
