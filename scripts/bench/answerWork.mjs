// Run by measures/downloads.mjs; prints what it measured as JSON.

import { deviceHttp } from '../../src/apps/mobile/src/platform/deviceHttp.ts'
import { fleetSource } from '../../src/packages/core/src/agents/runs.ts'
import { answerWith } from './answerDevice.mjs'
import { usuallyHeldMs } from './heldLoop.mjs'

/**
 * Each Cyrillic letter takes two bytes, so the 8192-byte segments of the answer cut some in half:
 * one round of these words is 86 bytes, and the first cut falls inside the first letter of
 * "ответ". The decoder has to carry that half over to the next segment.
 */
const WORDS = 'Привет, это ответ. Смотри файл, а потом таблицу. '

const runs = (count) =>
  JSON.stringify(
    Array.from({ length: count }, (_, n) => ({
      id: `run-${n}`,
      status: 'succeeded',
      driver: 'claude-cli',
      isolation: 'worktree',
      repoId: 'example',
      scope: { instruction: `Посчитай чаевые в заказе ${n} и покажи их отдельной строкой` },
      branch: `agents/tips-${n}`,
      createdAt: '2026-12-01T10:00:00.000Z',
      updatedAt: '2026-12-01T10:05:00.000Z',
      changes: { added: 12, deleted: 3 },
    })),
  )

/**
 * The body is set once for all rounds, since every request reads it again from its start.
 */
function heldMs(text, work) {
  answerWith(text)
  return usuallyHeldMs(work)
}

const text = async () => (await deviceHttp('https://service.example/')).text()
const poll = fleetSource('https://service.example', '', deviceHttp).listRuns

// One request goes ahead untimed, so that what happens only on a first call stays out of the
// figures.
await text()
// Each pair holds a small input and one a hundred times as large, so that work growing faster than
// its input shows.
console.log(
  JSON.stringify({
    text: [await heldMs(WORDS.repeat(115), text), await heldMs(WORDS.repeat(11_500), text)],
    runs: [await heldMs(runs(20), poll), await heldMs(runs(2000), poll)],
  }),
)
