import { type Files, textOf } from './paths'

/** Git's id of the tree without files: the base of a project that has no repository. */
export const EMPTY_TREE = '4b825dc642cb6eb9a060e54bf8d69288fbee4904'

/** A git diff that replaces each changed file whole. */
export function makePatch(before: Files, after: Files): string {
  const paths = [...new Set([...Object.keys(before), ...Object.keys(after)])].sort()
  return paths
    .flatMap((path) => fileDiff(path, textOf(before, path), textOf(after, path)))
    .map((line) => `${line}\n`)
    .join('')
}

function fileDiff(path: string, before: string | undefined, after: string | undefined): string[] {
  if (before === after) return []
  const head = [`diff --git a/${path} b/${path}`]
  if (before === undefined) head.push('new file mode 100644')
  if (after === undefined) head.push('deleted file mode 100644')
  if (!before && !after) return head
  const removed = side('-', before)
  const added = side('+', after)
  return [
    ...head,
    `--- ${before === undefined ? '/dev/null' : `a/${path}`}`,
    `+++ ${after === undefined ? '/dev/null' : `b/${path}`}`,
    `@@ -${removed.range} +${added.range} @@`,
    ...removed.lines,
    ...added.lines,
  ]
}

function side(sign: string, text = ''): { range: string; lines: string[] } {
  if (text === '') return { range: '0,0', lines: [] }
  const isEnded = text.endsWith('\n')
  const lines = (isEnded ? text.slice(0, -1) : text).split('\n').map((line) => sign + line)
  return {
    range: lines.length === 1 ? '1' : `1,${lines.length}`,
    lines: isEnded ? lines : [...lines, '\\ No newline at end of file'],
  }
}
