import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { EXAMPLE_VERSION, keptHistory } from '../exampleProject'
import { playedGit } from '../playedGit'

/**
 * A git worktree of the example project, on a branch of its own: all that a played agent ever writes to. The project
 * itself gets that branch too, where a person finds it in a terminal.
 */
export class Scratch {
  diff = ''
  changes = { added: 0, deleted: 0 }
  private ready: Promise<unknown> | null = null

  constructor(
    readonly folder: string,
    readonly branch: string,
    private readonly example: string | undefined,
  ) {}

  /** Replaces a text in a file; false when the file does not hold it. */
  async edit(path: string, before: string, after: string): Promise<boolean> {
    if (!this.example) return false
    this.ready ??= playedGit(keptHistory(this.example), [
      ...['worktree', 'add', '--quiet', '-b', this.branch, this.folder, EXAMPLE_VERSION],
    ])
    await this.ready
    const file = join(this.folder, path)
    const text = await readFile(file, 'utf8').catch(() => '')
    if (!text.includes(before)) return false
    await writeFile(
      file,
      text.replace(before, () => after),
    )
    const git = (...args: string[]) => playedGit(this.folder, args, { by: 'Played agent' })
    await git('commit', '--quiet', '--all', '--message', `Change ${path}`)
    // The person may have removed the project's repository, or be at work on this very branch.
    await git('push', '--quiet', this.example, this.branch).catch(() => {})
    const [diff, counts] = await Promise.all([
      git('diff', EXAMPLE_VERSION),
      git('diff', '--shortstat', EXAMPLE_VERSION),
    ])
    const count = (pattern: RegExp) => Number(pattern.exec(counts)?.[1] ?? 0)
    this.diff = diff
    this.changes = { added: count(/(\d+) insertion/), deleted: count(/(\d+) deletion/) }
    return true
  }
}
