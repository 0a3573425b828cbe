import { execFile } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'

interface GitState {
  branch: string
  changes: { path: string; status: string }[]
}

const run = promisify(execFile)

/** What a git command prints that only reads; null when it fails, or the folder is no repository of its own. */
export async function gitOutput(folder: string, args: string[]): Promise<string | null> {
  if (!existsSync(join(folder, '.git'))) return null
  try {
    const { stdout } = await run('git', args, {
      cwd: folder,
      // Reading must not get in the way of a git command that the person runs.
      env: { ...process.env, GIT_OPTIONAL_LOCKS: '0' },
      maxBuffer: 16 * 1024 * 1024,
      timeout: 10_000,
    })
    return stdout
  } catch {
    return null
  }
}

/** The branch and the uncommitted changes of a folder; null when it is no repository of its own. */
export async function readGit(folder: string): Promise<GitState | null> {
  const status = await gitOutput(folder, ['status', '--porcelain', '--branch', '--untracked-files=all', '-z'])
  return status === null ? null : parseStatus(status)
}

function parseStatus(text: string): GitState {
  const [head = '', ...entries] = text.split('\0').filter(Boolean)
  const branch = /^## (?:No commits yet on |HEAD \(no branch\))?(.*?)(?:\.\.\..*)?$/.exec(head)?.[1] ?? ''
  const changes: GitState['changes'] = []
  for (let at = 0; at < entries.length; at += 1) {
    const entry = entries[at]!
    const code = entry.slice(0, 2)
    changes.push({ path: entry.slice(3), status: letterOf(code) })
    // A moved file names its old path too.
    if (/[RC]/.test(code)) at += 1
  }
  return { branch, changes }
}

function letterOf(code: string): string {
  if (code === '??') return 'U'
  if (code.includes('U') || code === 'AA' || code === 'DD') return 'C'
  return code.trim().charAt(0)
}
