/*
 * Checks the tool catalogue as data: its order, its schemas, the names its prompts mention, and
 * the lanes of names cut from it. Ajv stands in for a host that validates calls, and the small
 * builders in the middle make calls that differ in one detail. No tool is carried out here.
 */
import Ajv from 'ajv'
import { CREATE_ARTIFACT_TOOL, CREATE_PLUGIN_TOOL, OFFER_CHOICES_TOOL, SHOW_BLOCKS_TOOL } from './chatTools'
import {
  BOKO_OWN_TOOLS,
  CLIENT_TOOLS,
  CLOUD_RAIL_ONLY_TOOLS,
  clientToolDefs,
  LOCAL_MODEL_TOOLS,
  realtimeBokoOwnTools,
} from './registry'
import type { ToolDef } from './schema'

const tools = Object.values(CLIENT_TOOLS)
const chatTools = [SHOW_BLOCKS_TOOL, OFFER_CHOICES_TOOL, CREATE_ARTIFACT_TOOL, CREATE_PLUGIN_TOOL]
const namesOf = (list: ToolDef[]) => list.map(({ name }) => name)
/**
 * `strictTypes` makes Ajv throw on loosely typed schemas, and `allowUnionTypes` lets `type` be a
 * list, as in `stringOrNumber`.
 */
const ajv = new Ajv({ strictTypes: true, allowUnionTypes: true })
/**
 * An unknown tool name falls back to the schema `false`, which refuses everything, so a misspelt
 * name fails the tests that expect a good call to pass.
 */
const accepts = (name: string, call: unknown) => ajv.validate(CLIENT_TOOLS[name]?.parameters ?? false, call)

test('the registry holds every tool once, in the order that hosts rely on', () => {
  const names = Object.keys(CLIENT_TOOLS)
  // `byName` lets a later tool replace an earlier one of the same name, so a duplicate shows up
  // here as a lower count.
  expect(names).toHaveLength(92)
  expect([names[0], names[15], names[17], names[91]]).toEqual([
    'surface_open',
    'image_generate',
    'canvas_place_product',
    'use_integration',
  ])
})

test('every schema compiles in a strict validator', () => {
  for (const { parameters } of [...tools, ...chatTools]) ajv.compile(parameters)
})

test('a description sends the model only to tools and arguments that exist', () => {
  const all = [...tools, ...chatTools]
  const known = new Set([
    ...namesOf(all),
    ...all.flatMap(({ parameters }) => Object.keys(parameters.properties ?? {})),
  ])
  // The pattern needs an underscore: `read_file` is checked, `goto` is not. Since the whole
  // declaration is searched, a nested property or enum word in snake case must also match a tool
  // or a top-level argument.
  const mentioned = JSON.stringify(all).match(/\b[a-z]+(_[a-z]+)+\b/g) ?? []
  expect(mentioned.filter((word) => !known.has(word))).toEqual([])
})

test('the lanes name known tools, and no tool stands in two', () => {
  const names = [...LOCAL_MODEL_TOOLS, ...BOKO_OWN_TOOLS, ...CLOUD_RAIL_ONLY_TOOLS]
  // The lookup drops unknown and repeated names, so getting the same list back proves that neither
  // occurs.
  expect(namesOf(clientToolDefs(names))).toEqual(names)
})

// The second row holds names that plain property access would find: two inherited from
// `Object.prototype`, and `['goto']`, which turns into the key `goto`. `show_blocks` is a chat
// tool and so is not in the registry.
test.each([
  [
    ['goto', 'goto', 'fly', 7, 'read_file'],
    ['goto', 'read_file'],
  ],
  [['constructor', '__proto__', 'GOTO', 'show_blocks', ['goto']], []],
  ['goto', []],
  [null, []],
])('looking up %j gives %j', (names, found) => {
  expect(namesOf(clientToolDefs(names))).toEqual(found)
})

test("the realtime session gets a new list of the mascot's own tools as functions", () => {
  const offered = realtimeBokoOwnTools()
  expect(namesOf(offered)).toEqual(BOKO_OWN_TOOLS)
  expect(offered[0]).toEqual({ type: 'function', ...CLIENT_TOOLS.remember })
  expect(realtimeBokoOwnTools()).not.toBe(offered)
})

const view = (item: object) => ({ id: 'v', title: 'Risks', groups: [{ title: 'High', items: [item] }] })

test.each([
  { op: 'add', id: 'a', kind: 'sticky', text: '', x: 0, y: 0 },
  { op: 'update', id: 'a', text: 'new' },
  { op: 'connect', from: 'a', to: 'b' },
  { op: 'move', id: 'a', x: 1, y: 2 },
  { op: 'delete', id: 'a' },
  { op: 'focus', id: 'a' },
  { op: 'view', view: view({ canvasId: 'c', itemId: 'i' }) },
  { op: 'block', id: 'a', block: 'basics/add', x: 1, y: 2 },
])('the whiteboard operation $op needs each of its fields, and no others', (operation) => {
  const fits = (one: object) => accepts('whiteboard_edit', { canvasId: 'c', ops: [one] })
  expect(fits(operation)).toBe(true)
  // Ajv treats an undefined property as missing. For `move`, blanking op, id, x and y in turn
  // makes four calls, and all must be refused.
  expect(Object.keys(operation).filter((key) => fits({ ...operation, [key]: undefined }))).toEqual([])
})

const onBoard = (...ops: object[]) => ({ canvasId: 'c', ops })
const block = { op: 'block', id: 'a', block: 'basics/number', x: 0, y: 0 }
const program = { kind: 'corvane.app@1', files: { 'package.json': '{}' }, client: 'c', server: 's', html: '' }
const app = (change: object) => ({ canvasId: 'c', title: 'App', program: { ...program, ...change } })
/**
 * `fill` repeats one shared part, which is enough for validation. One and six parts pass below,
 * zero and seven do not.
 */
const product = (count: number) => ({
  title: 'Habits',
  parts: Array(count).fill({ kind: 'logic', title: 'Streak' }),
})

test.each([
  [
    'whiteboard_edit',
    onBoard({ ...block, value: 3 }, { ...block, value: '3' }),
    onBoard({ ...block, value: true }),
  ],
  ['whiteboard_edit', onBoard(), onBoard({ op: 'view', view: view({ itemId: 'i' }) })],
  [
    'canvas_edit',
    {
      ops: [
        { op: 'add', name: 'mail', need: 'send' },
        { op: 'connect', from: '#1', to: 'new:mail' },
      ],
    },
    { ops: [{ op: 'move' }] },
  ],
  [
    'canvas_edit',
    { ops: [{ op: 'nest', members: ['#1', '#2'], title: 'A' }] },
    { ops: [{ op: 'nest', members: [1, 2] }] },
  ],
  ['canvas_edit', { ops: [{ op: 'delete', target: '#1' }] }, { ops: [{ target: '#1' }] }],
  ['canvas_app_write', app({}), app({ kind: 'corvane.app@2' })],
  ['canvas_app_write', app({ files: {} }), app({ server: undefined })],
  ['canvas_place_product', product(1), product(0)],
  ['canvas_place_product', product(6), product(7)],
  ['theme_create', { name: 'A', dark: { bg: '#000' }, light: {} }, { name: 'A', dark: { bg: 0 }, light: {} }],
  ['app_act', { teach: { id: 'a', say: 'b' } }, { teach: { id: 'a', say: 'b', steps: [{ op: 'read' }] } }],
  ['image_generate', { prompt: 'a fox' }, { prompt: 'a fox', seed: 1.5 }],
])('%s tells a good call from a bad one (%#)', (name, good, bad) => {
  // Both verdicts are compared at once, so a failure shows whether the good call was refused or
  // the bad one let through.
  expect([accepts(name, good), accepts(name, bad)]).toEqual([true, false])
})
