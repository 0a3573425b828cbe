import type { RunRecord } from '@corvane/core/agents/runs'
import type { RunnerArea } from '../area'

/** Agents that work without a terminal. This runner starts none. */
export function runs() {
  return { routes: { 'GET /runs': () => Response.json([] satisfies RunRecord[]) } } satisfies RunnerArea
}
