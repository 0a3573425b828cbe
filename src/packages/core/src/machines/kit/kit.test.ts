/*
 * Pins the requests of the kit client, what it makes of the answers, and how skill headers are
 * parsed. One shared answer holds the fields for many kinds of call, so a call that read the wrong
 * field would give a wrong result. The parser is a pure function and needs no transport.
 */
import type { Transport } from '../../bridge'
import { testCalls, testOutcomes } from '../../callTable'
import { kitSource, mapKit } from './kitSource'
import {
  parseSkillHeader,
  SKILL_NOTE_NO_DESCRIPTION,
  SKILL_NOTE_NO_HEADER,
  SKILL_NOTE_NO_NAME,
  SKILL_NOTE_UNCLOSED,
} from './skills'

const kit = (via: Transport) => kitSource('http://runner', 't', via)
/**
 * The number among the notes must drop out, and the missing `id` must be built as `plugin:review`,
 * as `skill` below shows.
 */
const sent = { from: 'plugin', name: 'review', notes: ['n', 1] }
const skill = {
  from: 'plugin',
  id: 'plugin:review',
  name: 'review',
  description: '',
  path: '',
  digest: '',
  notes: ['n'],
}
const answer = {
  body: {
    skill: sent,
    skills: [sent, {}],
    plan: 'p',
    servers: [1],
    tools: [2],
    text: 'hi',
    mcp: { local: 'installed', owner: 'x' },
  },
}

// The `{}` among the skills has no name and disappears, the state `x` of `owner` is unknown and
// reads as missing, and the `dryRun: false` given to a plan is sent as true.
testCalls({ base: 'http://runner/workspaces/w', token: 't', cookies: true }, [
  [
    'GET /kit?sid=a%20b',
    (via) => kit(via).workspaceKit('w', 'a b'),
    {
      answer,
      gives: {
        mcp: { local: 'installed', owner: 'missing', personal: 'missing' },
        live: 'unknown',
        skills: [skill],
        actions: [],
        agents: [],
        runs: [],
      },
    },
  ],
  ['GET /skills', (via) => kit(via).workspaceSkills('w'), { answer, gives: { skills: [skill], home: true } }],
  [
    'GET /skills?id=a%3Ab',
    (via) => kit(via).readSkill('w', 'a:b'),
    { answer, gives: { skill, content: '', truncated: false } },
  ],
  [
    'POST /skills',
    (via) => kit(via).planSkill('w', { dryRun: false }),
    { answer, sends: { dryRun: true }, gives: 'p' },
  ],
  [
    'POST /skills',
    (via) => kit(via).writeSkill('w', { name: 'n' }),
    { answer, sends: { name: 'n' }, gives: 'p' },
  ],
  ['GET /integrations', (via) => kit(via).integrations('w'), { answer, gives: [1] }],
  ['GET /integrations?server=s', (via) => kit(via).integrationTools('w', 's'), { answer, gives: [2] }],
  [
    'POST /integrations/call',
    (via) => kit(via).callIntegration('w', 's', 'x'),
    { answer, sends: { server: 's', tool: 'x', arguments: {} }, gives: 'hi' },
  ],
  ['POST /mcp/install', (via) => kit(via).installMcpDoor('w'), { sends: { door: 'local' } }],
])
// A bare 404 means that the runner lacks the door; a 404 that carries the code `no_skill` comes
// from the door itself and stays a plain refusal.
testOutcomes('a skill', (via) => kit(via).readSkill('w', 's'), [
  [{ body: { skill: {} } }, { fails: 'the runner answered without a skill' }],
  [{ status: 404 }, { fails: { name: 'RunnerDoorMissingError', door: 'workspace skills' } }],
  [{ status: 404, body: { error: 'no_skill' } }, { fails: 'no_skill' }],
  [{ status: 403 }, { fails: 'runner 403 Forbidden' }],
])
testOutcomes('a plan', (via) => kit(via).writeSkill('w', {}), [
  [{ body: { plan: null } }, { fails: 'the runner answered without a plan' }],
])

test('a window needs tokens, and has a price only when it is priced', () => {
  // 0 tokens leave no window at all, the unpriced window has its sent price of 2 replaced by 0,
  // and only the priced one keeps the 2.
  const windows = [{ tokens: 0 }, { tokens: 5, nextTurnUsd: 2 }, { tokens: 5, nextTurnUsd: 2, priced: true }]
  expect(windows.map((window) => mapKit({ window }).window?.nextTurnUsd)).toEqual([undefined, 0, 2])
})

// In the third file the later `name` replaces the first, its quotes do not match and so stay, and
// `stray` ends the description, so that `lost` belongs to nothing. In the fourth, U+0085 is
// trimmed away while U+FEFF stays, and `: x` collects `lost` under an empty key.
test.each<[string, string, string, string[]]>([
  ['', 'dir', '', [SKILL_NOTE_NO_HEADER, SKILL_NOTE_NO_NAME, SKILL_NOTE_NO_DESCRIPTION]],
  [
    '\ufeff---\r\nname: " a: b "\r\ndescription: >-\r\n  one\r\n\r\n\ttwo\r\n---\r\nname: c',
    'a: b',
    'one two',
    [],
  ],
  [`---\nname: old\nname: "a'\ndescription: d\nstray\n  lost`, `"a'`, 'd', [SKILL_NOTE_UNCLOSED]],
  ['---\u0085\nname: \u0085a\ufeff\n: x\n  lost\n---', 'a\ufeff', '', [SKILL_NOTE_NO_DESCRIPTION]],
])('the header of %j', (file, name, description, notes) => {
  expect(parseSkillHeader(file, 'dir')).toEqual({ name, description, notes })
})
