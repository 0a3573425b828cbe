/*
 * Reads runs from a machine through the relay and has its runner check flows. Without a machine or
 * run id, the queries stay idle on `skipToken`.
 */
import { fleetSource, type RunDetail } from '@corvane/core/agents/runs'
import type { BlockGraph } from '@corvane/core/graph/blockGraph'
import { skipToken, useQuery } from '@tanstack/react-query'
import { pollWhileOnAir, useOnAir } from './onAir'
import { qkPult } from './queryKeys'
import { relayBase, relayToken } from './relay'

type MaybeId = string | null | undefined

/**
 * Made anew for each request, so that it carries the token of that moment.
 */
const runs = (node: string) => fleetSource(relayBase(node), relayToken())

/** The runs on a machine. */
export const useFleetRuns = (node: MaybeId) =>
  useQuery({
    queryKey: qkPult.runs(node ?? ''),
    queryFn: node ? () => runs(node).listRuns() : skipToken,
    refetchInterval: pollWhileOnAir(useOnAir(node), 10_000),
  })

const hasEnded = ({ run }: RunDetail) => ['succeeded', 'failed', 'cancelled'].includes(run.status)

/** One run, followed until it has ended. */
export const useFleetRun = (node: MaybeId, id: MaybeId) =>
  useQuery({
    queryKey: qkPult.run(node ?? '', id ?? ''),
    queryFn: node && id ? () => runs(node).getRun(id) : skipToken,
    // No data means no polling, so a first read that fails is not repeated by the interval. Once a
    // run is known, later failures leave its data and the polling goes on.
    refetchInterval: ({ state }) => (state.data && !hasEnded(state.data) ? 3000 : false),
  })

/** The verdict of a machine's runner on a flow. */
export const validateFlow = (node: string, graph: BlockGraph): Promise<unknown> =>
  runs(node).validateGraph(graph)
