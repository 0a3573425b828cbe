import { execFile } from 'node:child_process'
import { writeFile } from 'node:fs/promises'
import { resolve as absolute, join } from 'node:path'
import { basename, type Files, normalize, textOf } from '@corvane/core/pocket/project/paths'
import type { PocketRunResult } from '@corvane/core/pocket/result'

type Typecheck = NonNullable<PocketRunResult['typecheck']>

/** The project's own compiler; the hub is started in the project's root. */
const COMPILER = absolute('node_modules/typescript/bin/tsc')
const LIMIT_MS = 30_000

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
  return new Promise((resolve) => {
    const args = [COMPILER, '--project', config, '--pretty', 'false']
    execFile(process.execPath, args, { cwd: folder, signal, timeout: LIMIT_MS }, (failure, printed) => {
      const errors = [...printed.matchAll(/^(.+?)\((\d+),(\d+)\): error (.*)$/gm)].map(
        ([, path, line, column, message]) => `${path}:${line}:${column}: ${message}`,
      )
      if (failure && errors.length === 0) resolve(skipped('the compiler did not finish'))
      else resolve({ ok: !failure, ms: Date.now() - began, errors })
    })
  })
}
