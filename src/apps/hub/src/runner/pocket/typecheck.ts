import { execFile } from 'node:child_process'
import { realpath, writeFile } from 'node:fs/promises'
import { resolve as absolute, isAbsolute, join, sep } from 'node:path'
import { basename, type Files, normalize, textOf } from '@corvane/core/pocket/project/paths'
import type { PocketRunResult } from '@corvane/core/pocket/result'

type Typecheck = NonNullable<PocketRunResult['typecheck']>

/** The project's own compiler; the hub is started in the project's root. */
const COMPILER = absolute('node_modules/typescript/bin/tsc')
/** Where the compiler has its own declarations. */
const PACKAGES = absolute('node_modules')
const LIMIT_MS = 30_000

const ERROR = /^(.+?)\((\d+),(\d+)\): error (.*)$/

const OPTIONS = {
  strict: true,
  noEmit: true,
  target: 'ES2022',
  lib: ['ES2023', 'WebWorker', 'WebWorker.Iterable'],
  module: 'ESNext',
  moduleResolution: 'bundler',
  allowImportingTsExtensions: true,
  skipLibCheck: true,
  types: [],
}

/** Whether the compiler has read nothing but the project: imports and links may lead to any file of this computer. */
async function staysInside(folder: string, files: string[]): Promise<boolean> {
  const [root, packages, ...places] = await Promise.all(
    [folder, PACKAGES, ...files].map((one) => realpath(one)),
  )
  return places.every((place) => place.startsWith(root + sep) || place.startsWith(packages + sep))
}

const skipped = (reason: string): Typecheck => ({ ok: false, ms: 0, errors: [], skipped: reason })

/** Checks a project that needs no packages; with any other, every import would read as an error. */
export async function typecheck(
  folder: string,
  files: Files,
  entry: string,
  signal: AbortSignal,
): Promise<Typecheck> {
  const start = normalize(entry)
  if (!/\.tsx?$/.test(start) || textOf(files, start) === undefined)
    return skipped('the entry is no TypeScript file')
  if (Object.keys(files).some((path) => basename(path) === 'package.json'))
    return skipped('the local hub installs no packages')
  // In git's folder, where no file of the project can stand.
  const config = join(folder, '.git/tsconfig.json')
  await writeFile(config, JSON.stringify({ compilerOptions: OPTIONS, files: [`../${start}`] }))
  const began = Date.now()
  const args = [COMPILER, '--project', config, '--pretty', 'false', '--listFiles']
  const { failed, printed } = await new Promise<{ failed: boolean; printed: string }>((resolve) => {
    execFile(process.execPath, args, { cwd: folder, signal, timeout: LIMIT_MS }, (failure, output) =>
      resolve({ failed: failure !== null, printed: output }),
    )
  })
  const ms = Date.now() - began
  const errors: string[] = []
  const read: string[] = []
  for (const printedLine of printed.split('\n')) {
    const [, path, line, column, message] = ERROR.exec(printedLine) ?? []
    if (path) errors.push(`${path}:${line}:${column}: ${message}`)
    else if (isAbsolute(printedLine)) read.push(printedLine)
  }
  if (!read.length || (failed && !errors.length)) return skipped('the compiler did not finish')
  // The errors quote from the files that were read.
  if (!(await staysInside(folder, read).catch(() => false)))
    return skipped('the project leads to other files')
  return { ok: !failed, ms, errors }
}
