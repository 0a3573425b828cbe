/*
 * Checks which face and headline a machine's status and open asks lead to, and which changes make
 * a new island. Several rows let rules compete, so they pin the order of the rules as well as the
 * wording.
 */
import { islandState, sameIsland } from './island'

const waiting = { cmd: 'codex', scope: 'api', busy: true, waiting: true }
const busy = { cmd: 'claude', busy: true }

// `undefined` sessions stand for a machine that does not respond, an empty list for one without
// agents. In the second row the ask decides the face, but the lost machine decides the headline.
test.each([
  [undefined, [], false, 'puzzled', 'mini is not responding'],
  [undefined, [{}], false, 'wait', 'mini is not responding'],
  [[waiting], [{ subject: 'deploy' }, {}], false, 'wait', '2 requests need your decision'],
  [[], [{ subject: ' deploy ' }], true, 'wait', 'needs your decision: deploy'],
  [[], [null], true, 'wait', '1 request needs your decision'],
  [[busy, waiting], [], true, 'wait', 'Codex is waiting for you · api'],
  [[busy, waiting], [], false, 'wait', 'Codex is waiting for you'],
  [[busy, busy], null, false, 'think', '2 agents are working'],
  [[{ cmd: 'box' }], [], false, 'calm', 'agents are waiting for tasks'],
  [[{ cmd: 'bash', busy: true }, null], [], false, 'sleep', 'all quiet on mini'],
])('sessions %j with asks %j (detail %s): %s, "%s"', (sessions, asks, detail, face, headline) => {
  expect(islandState({ sessions }, asks, 'mini', 0, { detail })).toMatchObject({ face, headline })
})

test('time alone changes no island', () => {
  const at = (now: number, ...sessions: object[]) => islandState({ sessions }, [], 'mini', now)
  // Half a second after the start of 2001 gives 0.5. The agent is both busy and waiting, and
  // counts only as asking.
  expect(at(Date.UTC(2001, 0, 1) + 500, waiting)).toMatchObject({ updatedAt: 0.5, working: 0, asking: 1 })
  expect([sameIsland(at(0), at(9)), sameIsland(at(0), at(0, busy)), sameIsland(null, at(0))]).toEqual([
    true,
    false,
    false,
  ])
})
