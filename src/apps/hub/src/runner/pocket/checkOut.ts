import { execFile } from 'node:child_process'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PocketJob } from '@corvane/core/pocket/job'
import { pathsForEntry } from '@corvane/core/pocket/project/moduleGraph'
import { EMPTY_TREE } from '@corvane/core/pocket/project/patch'
import type { Files } from '@corvane/core/pocket/project/paths'
import { HttpError } from '../../http'

const GIT_LIMIT_MS = 60_000

/** Makes the job's project in an empty folder, and gives the files that its entry needs. */
export async function checkOut(folder: string, job: PocketJob, signal: AbortSignal): Promise<Files> {
  // Without the person's own settings: no stored password goes to an address from a phone, and no line end changes.
  const env = {
    PATH: process.env.PATH,
    GIT_CONFIG_NOSYSTEM: '1',
    GIT_ALLOW_PROTOCOL: 'https',
    GIT_TERMINAL_PROMPT: '0',
  }
  const git = (args: string[], input = '') =>
    new Promise<void>((resolve, reject) => {
      const child = execFile(
        'git',
        args,
        { cwd: folder, env, signal, timeout: GIT_LIMIT_MS },
        (failure, _, said) => {
          if (failure)
            reject(new HttpError(422, 'git_failed', `git ${args[0]}: ${said.trim() || failure.message}`))
          else resolve()
        },
      )
      // When git ends before it has read its input, the callback gets the reason.
      child.stdin?.on('error', () => {}).end(input)
    })

  await git(['init', '--quiet'])
  if (job.baseSha !== EMPTY_TREE) {
    if (!job.repo) throw new HttpError(422, 'no_repository', 'The job names a commit, but no repository.')
    await git(['fetch', '--quiet', '--depth=1', '--', job.repo, job.baseSha])
    await git(['checkout', '--quiet', job.baseSha])
  }
  if (job.patch) await git(['apply', '--whitespace=nowarn'], job.patch)

  const read = (path: string) => readFile(join(folder, path), 'utf8')
  const { checkout } = await pathsForEntry(job.entry, await plainFiles(folder), read)
  return Object.fromEntries(await Promise.all(checkout.map(async (path) => [path, await read(path)])))
}

/** Links are left out: they could lead out of the folder. */
async function plainFiles(folder: string, below = ''): Promise<string[]> {
  const entries = await readdir(join(folder, below), { withFileTypes: true })
  const found = entries.map(async (entry) => {
    if (entry.isDirectory() && entry.name !== '.git') return plainFiles(folder, `${below}${entry.name}/`)
    return entry.isFile() ? [below + entry.name] : []
  })
  return (await Promise.all(found)).flat()
}
