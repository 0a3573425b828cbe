import type { Fields } from '@corvane/core/json'
import { fields as anyRecord, asSent, filled, rows } from '@corvane/core/read'
import { bodyOf } from '../../http'
import type { RunnerArea } from '../area'

/** What the runner thinks of a flow: what is wrong with it, or in which order its blocks would run. */
export interface FlowVerdict {
  ok: boolean
  issues: string[]
  plan?: { steps: PlanStep[] }
}

interface PlanStep {
  block: string
  blade: string
  decision: 'allow' | 'ask'
  /** An effect waits for the person's yes. */
  gated: boolean
}

interface Block {
  id: string
  side: unknown
  fields: Fields
  refs: Fields[]
  uses: string[]
}

const KINDS = ['compute', 'data', 'repository', 'integration', 'deterministic', 'non-deterministic']

/** Checks of block graphs before they run. */
export function flows() {
  return {
    routes: { 'POST /flows/validate': async (call) => Response.json(judgeFlow(await bodyOf(call))) },
  } satisfies RunnerArea
}

/** Judges a block graph that an agent wrote, and that may be anything. */
function judgeFlow(flow: Fields): FlowVerdict {
  const blocks = rows(anyRecord)(flow.blocks).map(readBlock)
  const ids = blocks.map(({ id }) => id)
  const isKnown = (id: unknown) => typeof id === 'string' && ids.includes(id)
  const issues: string[] = []
  const check = (isSound: boolean, path: string, message: string) => {
    if (!isSound) issues.push(`${path}: ${message}`)
  }

  check(blocks.length > 0, 'graph', 'at least one block is required')
  check(!blocks.length || isKnown(flow.root), 'graph', `root ${quoted(flow.root)} is not among the blocks`)
  for (const [at, { id, side, fields, refs }] of blocks.entries()) {
    const path = `block ${id}`
    check(id !== '', path, 'id is required')
    check(!id || ids.indexOf(id) === at, 'graph', `duplicate block id ${quoted(id)}`)
    check(KINDS.includes(String(fields.kind)), path, `unknown kind ${quoted(fields.kind)}`)
    check(side === 'pure' || side === 'effect', path, `side must be "pure" or "effect", got ${quoted(side)}`)
    check(
      side !== 'pure' || !rows(asSent)(fields.capabilities).length,
      path,
      'a pure block declares no capabilities',
    )
    for (const { to } of refs) check(isKnown(to), path, `ref to unknown block ${quoted(to)}`)
  }
  if (issues.length) return { ok: false, issues }

  const { order, left } = inOrder(blocks)
  if (left.length) {
    return { ok: false, issues: [`graph: dependency cycle between: ${left.map(({ id }) => id).join(', ')}`] }
  }
  const steps = order.map(({ id, side }): PlanStep => {
    const gated = side === 'effect'
    return { block: id, blade: String(side), decision: gated ? 'ask' : 'allow', gated }
  })
  return { ok: true, issues, plan: { steps } }
}

function readBlock(fields: Fields): Block {
  const refs = rows(anyRecord)(fields.refs)
  const uses = refs.filter(({ kind }) => kind === 'uses').map(({ to }) => String(to))
  return { id: filled(fields.id) ?? '', side: fields.side, fields, refs, uses }
}

/** The blocks, each after those that it uses. Blocks that use each other in a circle are `left`. */
function inOrder(blocks: Block[]): { order: Block[]; left: Block[] } {
  const order: Block[] = []
  const placed = new Set<string>()
  let left = blocks
  for (let count = -1; count < order.length; ) {
    count = order.length
    left = left.filter((block) => {
      if (!block.uses.every((id) => placed.has(id))) return true
      order.push(block)
      placed.add(block.id)
      return false
    })
  }
  return { order, left }
}

const quoted = (value: unknown) => JSON.stringify(value ?? '')
