// Content addresses of blocks. Other front ends compute the same, so the canonical text must never change.

import { isFields } from '../json'
import { byTexts } from '../text/codeUnits'
import type { BlockCost, BlockGraph, BlockPort, GraphBlock } from './blockGraph'
import { foldGraph } from './foldGraph'

export const SCHEME = 'sha256:'

/** Gives the SHA-256 of a text, as text. */
export type Digest = (canonical: string) => string

/**
 * JSON with sorted keys. `JSON.stringify` cannot write it, because objects put number-like keys first. A value
 * that a block lacks and that has no default comes out as the bare word undefined.
 */
function sortedJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(sortedJson).join(',')}]`
  if (!isFields(value)) return String(JSON.stringify(value))
  const members = Object.keys(value)
    .sort()
    .map((key) => `${JSON.stringify(key)}:${sortedJson(value[key])}`)
  return `{${members.join(',')}}`
}

const portForm = ({ fields, name, required, type }: BlockPort): object => ({
  fields: (fields ?? []).map(portForm),
  name,
  required: required ?? false,
  type,
})

function costForm({ currency, model, fixed, metered }: BlockCost): object {
  const base = { currency: currency ?? '', model }
  if (model === 'fixed' && fixed) return { ...base, fixed: { amount: fixed.amount } }
  if (model !== 'metered' || !metered) return base
  const { includedUnits, unit, unitPrice } = metered
  return { ...base, metered: { includedUnits: includedUnits ?? 0, unit, unitPrice } }
}

/** The contract of a block as one text, without what only names or describes it. */
export function canonicalize(block: GraphBlock): string {
  if (!block.cost) throw new Error(`cas: block "${block.id}" has no cost record`)
  return sortedJson({
    capabilities: (block.capabilities ?? [])
      .map(({ effect, scope }) => ({ effect, scope: scope ?? '' }))
      .sort(byTexts(({ effect, scope }) => [effect, scope])),
    category: block.category,
    cost: costForm(block.cost),
    deps: (block.refs ?? [])
      .map((ref) => ({ as: ref.as ?? '', kind: ref.kind, to: ref.to }))
      .sort(byTexts((ref) => [ref.kind, ref.to, ref.as])),
    entrypoint: block.entrypoint ?? '',
    inputs: block.inputs.map(portForm),
    kind: block.kind,
    language: block.language ?? '',
    outputs: block.outputs.map(portForm),
    side: block.side,
    tests: (block.tests ?? []).map((test) => ({
      expect: test.expect ?? {},
      in: test.in ?? {},
      name: test.name,
    })),
  })
}

export const hashBlock = (block: GraphBlock, digest: Digest): string => SCHEME + digest(canonicalize(block))

/** The address of every block, which covers all that it references. Fails on a cycle or a missing block. */
export function hashGraph(graph: BlockGraph, digest: Digest): Map<string, string> {
  return foldGraph<string>(graph, 'cas', (block, addressOf) => {
    const refs = (block.refs ?? []).map((ref) => {
      const to = addressOf(ref.to)
      if (to === undefined) throw new Error(`cas: block references unknown block "${ref.to}"`)
      return { ...ref, to }
    })
    return hashBlock({ ...block, refs }, digest)
  })
}
