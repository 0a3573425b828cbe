import { pulse, REACT_MS } from '@corvane/mascot/pulse'
import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useState } from 'react'
import { useBlade } from '../approvals/useBlade'
import { useFleetRuns } from '../data/runQueries'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useCapacity } from '../limits/useCapacity'
import { useFleetAgents } from '../machines/fleetAgents'
import { useBoko } from '../mascot/bokoStore'
import { useLastTouch } from '../mascot/lifePhase'
import { tickWhileActive } from '../platform/activity'
import { useTalk } from '../talk/talkStore'
import { type PulseRun, runsToReward, signalsOf } from './signals'

export const TICK_MS = 30_000
/** When the happy face after a touch has ended. */
const AFTER_TOUCH_MS = REACT_MS + 20
const NO_RUNS: PulseRun[] = []

/** The time that the mascot's state is worked out for. It moves on at once at a touch, and when the face after it ends. */
function usePulseClock(touchedAt: number | null): number {
  const [tick, setTick] = useState(Date.now)
  const read = useCallback(() => setTick(Date.now()), [])
  useFocusEffect(read)
  useEffect(() => tickWhileActive(TICK_MS, read), [read])
  useEffect(() => {
    if (touchedAt === null) return
    const timer = setTimeout(read, AFTER_TOUCH_MS)
    return () => clearTimeout(timer)
  }, [touchedAt, read])
  return Math.max(tick, touchedAt ?? tick)
}

/** How the mascot is, from what happens in the app. It also rewards the runs that have finished. */
export function usePulse() {
  const memory = useBoko()
  const { node } = useAutoSelectNode()
  const runs: PulseRun[] = useFleetRuns(node?.id).data ?? NO_RUNS
  const agents = useFleetAgents(null).data ?? []
  const waiting = useBlade().total
  const fuelPercent = useCapacity().group?.availablePercent ?? null
  const unread = useTalk((talk) => [...talk.unread.values()].filter((count) => count > 0).length)
  const lastTouch = useLastTouch()
  const now = usePulseClock(memory.touchedAt)

  const { earn } = memory
  useEffect(() => {
    for (const { id } of runsToReward(runs)) earn({ kind: 'run', id })
  }, [runs, earn])

  const signals = signalsOf({ now, lastTouch, memory, runs, agents, waiting, fuelPercent })
  return { pulse: pulse(signals), signals, runs, unread, now }
}
