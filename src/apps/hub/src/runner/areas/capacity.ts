/*
 * Answers the planning route with a fixed set of quota pools for two sample connections. The
 * percentages are constants, while the observation and reset times are worked out from the
 * injected clock at each request, so a reset stays equally far ahead however long the runner is
 * up.
 */
import type { CapacityPlanning, QuotaPool } from '@corvane/core/quota/snapshot'
import type { Computer, RunnerArea } from '../area'

const MINUTE_MS = 60_000

/** What the machine's AI accounts have left. No provider is asked: the figures are made up, and say so. */
export function capacity({ now }: Computer) {
  const inMinutes = (mins: number) => new Date(now() + mins * MINUTE_MS).toISOString()
  // `resetMins` counts from the moment of the request: `pool('five_hour', 300, 72, 200)` has 72 of
  // 100 percent left and resets 200 minutes after `now()`.
  const pool = (
    bucketId: string,
    windowDurationMins: number,
    available: number,
    resetMins: number,
  ): QuotaPool => ({
    id: `${bucketId} / ${windowDurationMins}`,
    kind: 'rolling',
    bucketId,
    windowDurationMins,
    unit: 'percent',
    limit: 100,
    remaining: available,
    available,
    fresh: true,
    observedAt: inMinutes(0),
    resetsAt: inMinutes(resetMins),
  })
  return {
    routes: {
      'GET /companion/planning': () =>
        Response.json({
          providers: ['claude-cli:sample', 'codex-cli:sample'].map((connectionId) => ({
            connectionId,
            account: 'Made-up figures',
            installed: true,
            authenticated: true,
          })),
          balances: {
            'claude-cli:sample': [pool('five_hour', 300, 72, 200), pool('seven_day', 10_080, 58, 4500)],
            'codex-cli:sample': [pool('codex', 300, 40, 90)],
          },
          conditions: [],
          reservations: [],
        } satisfies CapacityPlanning),
    },
  } satisfies RunnerArea
}
