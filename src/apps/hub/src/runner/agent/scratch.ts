import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { EXAMPLE_VERSION } from '../exampleProject'
import { playedGit } from '../playedGit'

/**
 * A git worktree of the example project, on a branch of its own: all that a played agent ever writes to. Who looks
 * into the project, in a terminal too, finds the agent's commits on that branch.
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
    // The repository is named, or git would take the one around it when the person has removed this one.
    const repository = `--git-dir=${join(this.example, '.git')}`
    this.ready ??= playedGit(this.example, [
      repository,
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
