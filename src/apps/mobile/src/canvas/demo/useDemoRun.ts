import { useEffect, useState } from 'react'

export const RUN_STEPS = ['canvas.step1', 'canvas.step2', 'canvas.step3', 'canvas.step4'] as const
const STEP_MS = 1100

/** Steps count from 1. */
export type DemoRun = { phase: 'idle' | 'done' } | { phase: 'running'; step: number }

const next = (run: DemoRun): DemoRun =>
  run.phase === 'running' && run.step < RUN_STEPS.length ? { ...run, step: run.step + 1 } : { phase: 'done' }

/** The played run of the demo. Under reduced motion it is done as soon as it starts. */
export function useDemoRun(startsDone: boolean, still: boolean) {
  const [run, setRun] = useState<DemoRun>({ phase: startsDone ? 'done' : 'idle' })
  const isRunning = run.phase === 'running'
  useEffect(() => {
    if (!isRunning) return
    const timer = setInterval(() => setRun(next), STEP_MS)
    return () => clearInterval(timer)
  }, [isRunning])
  return {
    run,
    start: () => setRun(still ? { phase: 'done' } : { phase: 'running', step: 1 }),
    stop: () => setRun({ phase: 'idle' }),
  }
}
