import type { RunRecord } from '@corvane/core/agents/runs'

/** The runs in the order of a tree, each child below its parent. Runs in a circle of parents come last. */
export function buildRunTree(runs: readonly RunRecord[]): { run: RunRecord; depth: number }[] {
  const children = new Map<string | undefined, RunRecord[]>(runs.map(({ id }) => [id, []]))
  const roots: RunRecord[] = []
  for (const run of runs) {
    const parent = run.node?.parentRunId
    const siblings = (parent !== run.id && children.get(parent)) || roots
    siblings.push(run)
  }
  const tree = new Map<string, { run: RunRecord; depth: number }>()
  const visit = (run: RunRecord, depth: number) => {
    if (tree.has(run.id)) return
    tree.set(run.id, { run, depth })
    for (const child of children.get(run.id) ?? []) visit(child, depth + 1)
  }
  for (const run of [...roots, ...runs]) visit(run, 0)
  return [...tree.values()]
}
