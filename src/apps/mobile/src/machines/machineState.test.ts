/*
 * Pins how a machine's status and presence become one state, and what is built on that state: its
 * words, the list order, the count of asks for each machine and the question put to the mascot.
 * Records and threads come from small builders that fill in defaults, so each case names only the
 * fields it is about.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import type { ThreadRow } from '../agents/threads'
import { t } from '../languages/strings'
import {
  askBokoAbout,
  asksByMachine,
  machineState,
  presenceKey,
  sortMachines,
  stateWord,
} from './machineState'

const machine = (fields: Partial<NodeRecord>): NodeRecord => ({
  id: 'a',
  createdAt: 0,
  online: false,
  ...fields,
})

// Being online outweighs a state of asleep, and pending or revoked outweigh both in the state but
// not in the presence, so a revoked machine can still read as on the air. An unfamiliar status
// such as "suspended" counts as let in.
test.each<[Partial<NodeRecord>, string, string, string]>([
  [{ online: true }, 'online', 'в сети', 'на связи'],
  [{ online: true, state: 'asleep' }, 'online', 'в сети', 'на связи'],
  [{ state: 'asleep' }, 'asleep', 'спит', 'спит'],
  [{ state: 'gone' }, 'offline', 'не в сети', 'не на связи'],
  [{ online: true, status: 'revoked' }, 'revoked', 'доступ отозван', 'на связи'],
  [{ state: 'asleep', status: 'pending' }, 'pending', 'ждёт подтверждения', 'спит'],
  [{ online: true, status: 'suspended' }, 'online', 'в сети', 'на связи'],
])('a machine that is %j counts as %s', (fields, state, word, presence) => {
  const node = machine(fields)
  expect(machineState(node)).toBe(state)
  expect(stateWord(state, true)).toBe(word)
  expect(t(presenceKey(node), 'ru')).toBe(presence)
})

test('a word that is no state has no text', () => {
  // A plain object would answer this name with an inherited member; the lookup must not.
  expect(stateWord('constructor', false)).toBeUndefined()
})

// The chosen machine leads although it is merely offline. "gamma" has no name and sorts by its id,
// and the two called Alpha keep their given order.
test('the selected machine leads, the others follow by state and name, and equals keep their order', () => {
  const nodes = [
    machine({ id: 'revoked', online: true, status: 'revoked' }),
    machine({ id: 'pending', status: 'pending' }),
    machine({ id: '2', name: 'beta' }),
    machine({ id: 'gamma' }),
    machine({ id: '3', name: 'Alpha' }),
    machine({ id: '4', name: 'Alpha' }),
    machine({ id: 'asleep', state: 'asleep' }),
    machine({ id: 'online', online: true }),
    machine({ id: 'chosen' }),
  ]
  const given = [...nodes]
  expect(sortMachines(nodes, 'chosen').map(({ id }) => id)).toEqual([
    'chosen',
    'online',
    'asleep',
    '3',
    '4',
    '2',
    'gamma',
    'pending',
    'revoked',
  ])
  // The caller's array must come back untouched, so the sort has to work on a copy.
  expect(nodes).toEqual(given)
})

test('asks are counted for the machine that they come from, whatever its host name is written like', () => {
  const nodes = [
    machine({ id: 'node-1', name: 'Studio.local' }),
    machine({ id: 'Attic' }),
    machine({ id: 'c' }),
  ]
  // Tells a missing origin apart from an origin whose host is empty; both must end under null.
  const from = (host?: string) => ({ origin: host === undefined ? undefined : { host } })
  const asks = [
    from('studio'),
    from('STUDIO.LOCAL'),
    from('attic.local'),
    from('elsewhere'),
    from(''),
    from(),
  ]
  // Case and a trailing ".local" are ignored, and an id matches as well as a name. The null count
  // of 3 is the unlisted host, the empty one and the missing one; "c" has no asks and so no entry.
  expect([...asksByMachine(asks, nodes)]).toEqual([
    ['node-1', 2],
    ['Attic', 1],
    [null, 3],
  ])
})

const thread = (fields: Partial<ThreadRow>): ThreadRow => ({
  id: '1',
  workspaceId: 'w',
  title: '',
  agent: 'claude',
  project: 'shop',
  live: false,
  busy: false,
  chat: true,
  ...fields,
})

// Sessions are told only for a machine that is online, and an unknown list is left out instead of
// being called empty. The busy row passes both limits: a title of 61 characters is cut to 60, and
// of nine sessions eight are told, so "more 5" is missing. Its untitled threads fall back to the
// project, then to the agent.
test.each([
  [
    'an asleep machine',
    'asleep',
    { sessions: [thread({})], waiting: 2 },
    ['Agent questions waiting for an answer: 2.'],
  ],
  ['an idle one', 'online', { sessions: [], waiting: 0 }, ['No sessions are running there now.']],
  ['one whose sessions are not known', 'online', {}, []],
  [
    'a busy one',
    'online',
    {
      sessions: [
        thread({ title: `${'x'.repeat(60)}y`, busy: true, live: true }),
        thread({ live: true, agent: 'codex' }),
        thread({ project: '' }),
        ...Array.from({ length: 6 }, (_, at) => thread({ title: `more ${at}` })),
      ],
      waiting: 1,
    },
    [
      `Sessions the phone sees: «${'x'.repeat(60)}» (claude, working), «shop» (codex, open), «claude» (claude, idle), ` +
        '«more 0» (claude, idle), «more 1» (claude, idle), «more 2» (claude, idle), «more 3» (claude, idle), ' +
        '«more 4» (claude, idle). Agent questions waiting for an answer: 1.',
    ],
  ],
] as const)('the mascot is asked about %s with what the phone knows', (_, state, known, facts) => {
  // The state can be printed directly because the English words for online and asleep equal their
  // keys.
  const head = `Tell me about the machine mini (${state}): what is running there now and what is waiting for me?`
  expect(askBokoAbout('mini', state, false, known)).toBe([head, ...facts].join('\n'))
})
