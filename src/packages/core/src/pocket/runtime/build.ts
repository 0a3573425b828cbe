// For the sandbox page and the hub. The app itself never loads this: the compiler is large.
import { type Options, type Transform, transform } from 'sucrase'
import { type Files, isCodeFile } from '../project/paths'
import type { RunError } from '../result'
import { droppedNamespace } from './droppedNamespace'
import { exportsLast } from './exportsLast'

/** A file as a CommonJS script with its lines where they were, or why it is none. */
export type BuiltModule = { source: string } & ({ code: string } | { error: RunError })

/** Builds each file by itself. One that does not build fails a run only when it is imported. */
export const buildModules = (files: Files): Map<string, BuiltModule> =>
  new Map(Object.entries(files).map(([path, source]) => [path, buildModule(path, source)]))

/** What a comment such as "@jsx h" asks for; without one, elements are made by React. */
function elementsOf(
  source: string,
): Pick<Options, 'jsxPragma' | 'jsxFragmentPragma' | 'jsxRuntime' | 'jsxImportSource'> {
  const said = (name: string) => new RegExp(`[*\\s]@${name}\\s+([^\\s*]+)`).exec(source)?.[1]
  const jsxImportSource = said('jsxImportSource')
  if (jsxImportSource) return { jsxRuntime: 'automatic', jsxImportSource }
  return { jsxPragma: said('jsx'), jsxFragmentPragma: said('jsxFrag') }
}

function buildModule(path: string, source: string): BuiltModule {
  if (path.endsWith('.json'))
    return { source, code: `module.exports = JSON.parse(${JSON.stringify(source)})` }
  if (!isCodeFile(path)) return { source, code: `module.exports = ${JSON.stringify(source)}` }
  const transforms: Transform[] = ['imports']
  if (/tsx?$/.test(path)) transforms.push('typescript')
  if (path.endsWith('x')) transforms.push('jsx')
  const failed = (kind: string, message: string, loc?: { line: number; column: number }): BuiltModule => {
    if (!loc) return { source, error: { kind, message } }
    const { line, column } = loc
    return {
      source,
      error: { kind, message, at: { file: path, line, column, text: source.split('\n')[line - 1] } },
    }
  }
  try {
    const { code } = transform(exportsLast(source, transforms), {
      transforms,
      disableESTransforms: true,
      production: true,
      ...(transforms.includes('jsx') && elementsOf(source)),
    })
    const namespace = transforms.includes('typescript') && droppedNamespace(source, transforms)
    const message = `${path} has a TypeScript namespace, which cannot be built here`
    if (namespace) return failed('unsupported', message, namespace)
    return { source, code }
  } catch (failure) {
    return failed('exception', String(failure), (failure as { loc?: { line: number; column: number } }).loc)
  }
}
