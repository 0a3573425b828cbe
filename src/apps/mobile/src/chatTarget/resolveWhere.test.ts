/*
 * Pins down what a saved choice turns into for given machines: the pill's text, the reason
 * something else was used, and the reason nothing can answer. The table runs resolveWhere on one
 * choice at a time, and the last test feeds the same kind of input to placeOptions. Both go
 * through the real catalogue, so renaming or reordering its models can change the expected labels.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { READY_TOOL } from '../testing/fakeChat'
import { machine } from '../testing/fakeMachines'
import { type ChatExecution, executionOf } from './chatExecution'
import { placeOptions } from './placeOptions'
import { resolveWhere, type WhereInput } from './resolveWhere'
import { whereCatalog } from './useWhere'

const STUDIO = machine('a', { name: 'studio.local', online: true, providers: { claude: READY_TOOL } })
const CODEX = machine('b', { online: true, providers: { claude: { installed: true }, codex: READY_TOOL } })
/**
 * Shares the name and the signed-in tool of STUDIO, so both are labelled studio. In the third case
 * a null blocked therefore shows that the online machine was taken, though it comes second.
 */
const ASLEEP = { ...STUDIO, id: 'c', online: false, state: 'asleep', canWake: true }

const input = (choice: Partial<ChatExecution>, nodes: NodeRecord[]): WhereInput => ({
  scope: 'chat',
  choice: executionOf({ target: 'node', ...choice }),
  nodes,
  catalog: whereCatalog(),
  phoneReady: false,
})

// The columns are the choice, the machines, the pill's text, the fallback reason and the blocked
// reason.
test.each<[Partial<ChatExecution>, NodeRecord[], string, string | null, string | null]>([
  [{ target: 'cloud', cloudModel: 'old' }, [], 'Sonnet 5 · Cloud', 'model_gone', null],
  [{}, [], '', null, 'no_machine'],
  [{ nodeId: 'gone' }, [ASLEEP, STUDIO], 'Sonnet · studio', 'node_missing', null],
  [{ nodeId: 'gone' }, [CODEX], 'GPT Luna · b', 'node_missing', null],
  [{ nodeId: 'b' }, [CODEX], 'GPT Luna · b', 'provider_not_ready', null],
  [{ nodeId: 'b', nodeProvider: 'codex' }, [CODEX], 'GPT Luna · b', 'model_gone', null],
  [{ nodeId: 'c' }, [STUDIO, ASLEEP], 'studio', null, 'node_asleep'],
  [{ nodeId: 'a' }, [{ ...STUDIO, status: 'pending' }, CODEX], 'studio', null, 'node_not_approved'],
  [{}, [{ ...STUDIO, providers: {} }], 'studio', null, 'provider_not_ready'],
])('case %#: %j', (choice, nodes, short, fallback, blocked) => {
  const now = resolveWhere(input(choice, nodes))
  expect([now.short, now.fallback?.reason ?? null, now.blocked]).toEqual([short, fallback, blocked])
})

test('the options mark what is in use, and say why the rest is not available', () => {
  const places = placeOptions(input({ nodeId: 'b' }, [CODEX, ASLEEP]))
  expect(places.map(({ key, selected, reason }) => [key, selected, reason])).toEqual([
    ['auto', false, undefined],
    ['node:b', true, undefined],
    ['node:c', false, 'node_asleep'],
    ['phone', false, 'phone_model_missing'],
    ['cloud', false, undefined],
  ])
  const models = places.flatMap((place) => place.models)
  expect(models.filter(({ selected }) => selected).map(({ label }) => label)).toEqual(['GPT Luna'])
  // These four models cover a tool installed without a sign-in, a ready one, and one absent from
  // the record.
  expect(places[1]?.models.map(({ reason }) => reason).slice(2, 6)).toEqual([
    'provider_not_ready',
    undefined,
    undefined,
    'provider_not_installed',
  ])
  expect(places[2]?.models.some(({ available }) => available)).toBe(false)
})
