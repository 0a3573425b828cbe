// For the sandbox page and the hub. The app itself never loads this: the compiler is large.
import { type Transform, transform } from 'sucrase'
import { type Files, isCodeFile } from '../project/paths'
import type { RunError } from '../result'

/** A file as a CommonJS script with its lines where they were, or why it is none. */
export type BuiltModule = { source: string } & ({ code: string } | { error: RunError })

/** Builds each file by itself. One that does not build fails a run only when it is imported. */
export const buildModules = (files: Files): Map<string, BuiltModule> =>
  new Map(Object.entries(files).map(([path, source]) => [path, buildModule(path, source)]))

function buildModule(path: string, source: string): BuiltModule {
  if (path.endsWith('.json'))
    return { source, code: `module.exports = JSON.parse(${JSON.stringify(source)})` }
  if (!isCodeFile(path)) return { source, code: `module.exports = ${JSON.stringify(source)}` }
  const transforms: Transform[] = ['imports']
  if (/tsx?$/.test(path)) transforms.push('typescript')
  if (path.endsWith('x')) transforms.push('jsx')
  try {
    return {
      source,
      code: transform(source, { transforms, disableESTransforms: true, production: true }).code,
    }
  } catch (failure) {
    const { loc } = failure as { loc?: { line: number; column: number } }
    const at = loc && {
      file: path,
      line: loc.line,
      column: loc.column,
      text: source.split('\n')[loc.line - 1],
    }
    return { source, error: { kind: 'exception', message: String(failure), at } }
  }
}
