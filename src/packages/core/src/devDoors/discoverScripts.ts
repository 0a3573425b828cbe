import { dictionary, field, readJson, text } from '../read'

/** The texts of the files at a project's root, by name. */
export type ProjectFiles = Readonly<Record<string, string | undefined>>

export interface SuggestedScript {
  name: string
  cmd: string
  from: 'package.json' | 'go.mod' | 'pyproject.toml' | 'Makefile'
}

/** A colon with an equals sign after it assigns a variable. */
const MAKE_TARGET = /^([A-Za-z][\w-]*):(?!=)/
const packageScripts = field('scripts', dictionary(text))

export function packageRunner(files: ProjectFiles): 'pnpm' | 'yarn' | 'npm' {
  if (files['pnpm-lock.yaml'] !== undefined) return 'pnpm'
  return files['yarn.lock'] !== undefined ? 'yarn' : 'npm'
}

/** The commands that a project's own files suggest. */
export function discoverScripts(files: ProjectFiles): SuggestedScript[] {
  const found: SuggestedScript[] = []
  for (const name of Object.keys(readJson(files['package.json'] ?? '', packageScripts) ?? {}))
    found.push({ name, cmd: `${packageRunner(files)} run ${name}`, from: 'package.json' })
  if (files['go.mod'] !== undefined)
    for (const name of ['go test', 'go build']) found.push({ name, cmd: `${name} ./...`, from: 'go.mod' })
  const python = files['pyproject.toml']
  if (python !== undefined)
    found.push({
      name: 'pytest',
      cmd: python.includes('[tool.uv') ? 'uv run pytest' : 'pytest',
      from: 'pyproject.toml',
    })
  for (const line of files.Makefile?.split('\n') ?? []) {
    const target = MAKE_TARGET.exec(line)?.[1]
    if (target) found.push({ name: `make ${target}`, cmd: `make ${target}`, from: 'Makefile' })
  }
  return found
}

/** Tells suggestions apart. */
export const suggestionKey = ({ cmd, cwd }: { cmd: string; cwd?: string }): string =>
  cwd ? `${cwd} :: ${cmd}` : cmd
