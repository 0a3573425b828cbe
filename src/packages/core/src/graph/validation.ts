// The laws of the block graph. People and agents write graphs by hand, so nothing here trusts a value's type.

import { type Fields, fieldsOf } from '../json'
import { rows } from '../read'
import {
  capabilityClass,
  effectFamily,
  effectIsNonDeterministic,
  isLogicKind,
  isNonDeterministic,
  isResourceKind,
} from './vocabulary'

export interface GraphIssue {
  /** "graph", or "block" and the block's id. */
  path: string
  msg: string
}

/**
 * The checks yield bare texts; `validateDef` adds the path of the block.
 */
type Messages = Generator<string>

const entriesOf = rows(fieldsOf)
const isMissing = (value: unknown) => value === undefined || value === null
/**
 * Text for any value. Objects go through JSON because `String` throws on one such as `{ toString:
 * 1 }`, whose conversion cannot be called. Null and undefined become "", while 0 becomes "0".
 */
const plain = (value: unknown) =>
  value && typeof value === 'object' ? JSON.stringify(value) : String(value ?? '')
const quoted = (value: unknown) => JSON.stringify(plain(value))
/**
 * True for undefined, null and "", but not for 0, false, a blank or an empty object.
 */
const isEmpty = (value: unknown) => plain(value) === ''

/** Gives a check that is true for a value that it has been given before. */
function repeats(): (value: unknown) => boolean {
  const seen = new Set<unknown>()
  // The operands run from left to right, so the size is read before and after the add. A first "a"
  // compares 0 with 1 and is new; a second compares 1 with 1 and is a repeat. Asking also records
  // the value, so each entry may be asked about only once.
  return (value) => seen.size === seen.add(value).size
}

function categoryOf(kind: unknown): string | null {
  if (isResourceKind(kind)) return 'resource'
  return isLogicKind(kind) ? 'logic' : null
}

function* kindIssues({ kind, category }: Fields): Messages {
  const expected = categoryOf(kind)
  if (!expected) yield `unknown kind ${quoted(kind)}`
  // An absent category is no breach; only one that is given must fit the kind.
  if (isEmpty(category)) return
  if (expected && category !== expected) {
    yield `kind ${quoted(kind)} belongs to category ${quoted(expected)}, not ${quoted(category)}`
  }
  if (category !== 'resource' && category !== 'logic') yield `unknown category ${quoted(category)}`
}

function* sideIssues({ side, kind, capabilities, cost }: Fields): Messages {
  if (side !== 'pure') {
    if (side !== 'effect') yield `side must be "pure" or "effect", got ${quoted(side)}`
    // What follows binds only the pure side, so an effect block or one with an unknown side ends
    // here.
    return
  }
  const { model } = fieldsOf(cost)
  // An unknown kind is skipped, as `kindIssues` has already reported it.
  if (categoryOf(kind) && kind !== 'deterministic') {
    yield `side "pure" requires kind "deterministic", got ${quoted(kind)}`
  }
  if (entriesOf(capabilities).length > 0) {
    yield 'a pure block declares no capabilities (the effect surface is the RIGHT side)'
  }
  if (!isEmpty(model) && model !== 'free')
    yield `a pure block is free by law, got cost model ${quoted(model)}`
}

function* fieldIssues(port: string, fields: unknown): Messages {
  const isRepeated = repeats()
  for (const { name, type, fields: inner } of entriesOf(fields)) {
    // Nameless entries never reach `isRepeated`, so two of them are not also called duplicates.
    if (isEmpty(name)) yield `${port}: field name is required`
    else if (isRepeated(name)) yield `${port}: duplicate field name ${quoted(name)}`
    if (isEmpty(type)) yield `${port}.${plain(name)}: field type is required`
    // Inner fields are refused but not descended into, so mistakes inside them yield nothing more.
    if (entriesOf(inner).length > 0)
      yield `${port}.${plain(name)}: flat records only in v0 — a field cannot have fields`
  }
}

/**
 * A port without a name is located by its index, since its label would be empty. Inputs and
 * outputs get separate calls, each with its own memory of names, so an input and an output may
 * share one.
 */
function* portIssues(label: string, ports: unknown): Messages {
  const isRepeated = repeats()
  for (const [index, { name, type, fields }] of entriesOf(ports).entries()) {
    if (isEmpty(name)) yield `${label}[${index}]: port name is required`
    else if (isRepeated(name)) yield `${label}: duplicate port name ${quoted(name)}`
    if (isEmpty(type)) yield `${label} ${quoted(name)}: port type is required`
    yield* fieldIssues(`${label} ${quoted(name)}`, fields)
  }
}

function* capabilityIssues(block: Fields): Messages {
  const capabilities = entriesOf(block.capabilities)
  // A pass of its own, so that every missing effect is reported before any message about kind or
  // scope.
  for (const [index, { effect }] of capabilities.entries()) {
    if (isEmpty(effect)) yield `capabilities[${index}]: effect must be a non-empty abstract id`
  }
  if (isNonDeterministic(block) && capabilities.length === 0) {
    yield 'a non-deterministic block must declare the capability its non-determinism comes from (e.g. "llm.infer", "human.approval", "entropy.random")'
  }
  for (const [index, { effect, scope }] of capabilities.entries()) {
    // Scopes are judged only for effects of the non-deterministic families; those of other effects
    // may hold anything.
    if (!effectIsNonDeterministic(plain(effect))) continue
    const subject = `capabilities[${index}]: ${quoted(effect)}`
    if (!isNonDeterministic(block)) {
      yield `${subject} is a non-deterministic effect — kind must be "non-deterministic", got ${quoted(block.kind)}`
    }
    // An absent scope passes, and so does "class:fast". "class:" fails because it names no class.
    if (!isEmpty(scope) && !capabilityClass({ scope: plain(scope) })) {
      yield `${subject} scope ${quoted(scope)} is runtime-specific — a ${effectFamily(plain(effect))}.* scope names a neutral capability class ("class:<name>"), never a vendor, model id, endpoint or person`
    }
  }
}

function* costIssues({ model, fixed, metered }: Fields): Messages {
  if (model === 'fixed') {
    if (!fixed) yield 'cost model "fixed" requires the fixed surface'
  } else if (model === 'metered') {
    if (!metered) yield 'cost model "metered" requires the metered surface'
    else if (!plain(fieldsOf(metered).unit).trim()) {
      yield 'cost model "metered" requires a unit (what is counted: "1K tokens", "read", "request")'
    }
  } else if (!isEmpty(model) && model !== 'free') yield `unknown cost model ${quoted(model)}`
}

function* testIssues(block: Fields): Messages {
  const tests = entriesOf(block.tests)
  const isRepeated = repeats()
  if (tests.length > 0 && block.side !== 'pure')
    yield 'only pure blocks may carry tests (effect is non-deterministic)'
  for (const [index, test] of tests.entries()) {
    if (isEmpty(test.name)) yield `tests[${index}]: name is required`
    else if (isRepeated(test.name)) yield `tests: duplicate test name ${quoted(test.name)}`
    // Only null and undefined count as missing here, so an empty record is a valid value for a
    // test.
    if (isMissing(test.in)) yield `tests[${index}]: in (input values) is required`
    if (isMissing(test.expect)) yield `tests[${index}]: expect (output values) is required`
  }
}

function* refIssues(refs: unknown): Messages {
  const isRepeated = repeats()
  for (const { kind, to } of entriesOf(refs)) {
    if (kind !== 'contains' && kind !== 'uses') yield `ref to ${quoted(to)} has unknown kind ${quoted(kind)}`
    // The kind is part of the key: "uses" and "contains" may both point to "b", and only a second
    // "uses" is a duplicate. Quoting both parts keeps their border clear when they are joined.
    if (isRepeated(quoted(kind) + quoted(to))) yield `duplicate ${plain(kind)} ref to ${quoted(to)}`
  }
}

/** Every breach of one block, always in the same order. */
export function validateDef(definition: unknown): GraphIssue[] {
  const block = fieldsOf(definition)
  // Spreading runs each generator to its end, so this list fixes the order of the messages. Every
  // check runs, whatever the earlier ones found.
  return [
    ...(isEmpty(block.id) ? ['id is required'] : []),
    ...kindIssues(block),
    ...sideIssues(block),
    ...portIssues('inputs', block.inputs),
    ...portIssues('outputs', block.outputs),
    ...capabilityIssues(block),
    ...costIssues(fieldsOf(block.cost)),
    ...testIssues(block),
    ...refIssues(block.refs),
  ].map((msg) => ({ path: `block ${plain(block.id)}`, msg }))
}

/** Every breach of a graph. Missing targets, cycles and open seams are not looked for. */
export function validateGraph(graph: unknown): GraphIssue[] {
  const { id, root, blocks: sent } = fieldsOf(graph)
  const blocks = entriesOf(sent)
  const isRepeated = repeats()
  // The arguments are evaluated even when there is no breach, so a message must be buildable from
  // any value.
  const issueIf = (isBreached: boolean, msg: string) => (isBreached ? [{ path: 'graph', msg }] : [])
  // Duplicates are noted while the blocks are walked, so the later block of a pair gets the issue.
  // The root is compared with the raw ids, without conversion: root "1" does not match a block
  // whose id is the number 1.
  return [
    ...issueIf(isEmpty(id), 'id is required'),
    ...issueIf(isEmpty(root), 'root is required'),
    ...issueIf(blocks.length === 0, 'at least one block is required'),
    ...blocks.flatMap((block) => [
      ...issueIf(!isEmpty(block.id) && isRepeated(block.id), `duplicate block id ${quoted(block.id)}`),
      ...validateDef(block),
    ]),
    ...issueIf(
      !isEmpty(root) && !blocks.some((block) => block.id === root),
      `root ${quoted(root)} is not among the blocks`,
    ),
  ]
}

export const issueText = ({ path, msg }: GraphIssue): string => `${path}: ${msg}`
