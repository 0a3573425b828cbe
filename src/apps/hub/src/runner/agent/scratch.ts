import { execFile } from 'node:child_process'
import { cp, mkdir, readFile, writeFile } from 'node:fs/promises'
import { devNull } from 'node:os'
import { basename, join } from 'node:path'
import { promisify } from 'node:util'

const run = promisify(execFile)

/** A git copy of the example project: all that the played agent ever writes to. */
export class Scratch {
  diff = ''
  changes = { added: 0, deleted: 0 }
  private ready: Promise<unknown> | null = null

  constructor(
    readonly folder: string,
    private readonly example: string | undefined,
  ) {}

  /** Replaces a text in a file; false when the file does not hold it. */
  async edit(path: string, before: string, after: string): Promise<boolean> {
    this.ready ??= this.copy()
    await this.ready
    const file = join(this.folder, path)
    const text = await readFile(file, 'utf8').catch(() => '')
    if (!text.includes(before)) return false
    await writeFile(
      file,
      text.replace(before, () => after),
    )
    const [diff, counts] = await Promise.all([this.git('diff'), this.git('diff', '--shortstat')])
    const count = (pattern: RegExp) => Number(pattern.exec(counts)?.[1] ?? 0)
    this.diff = diff
    this.changes = { added: count(/(\d+) insertion/), deleted: count(/(\d+) deletion/) }
    return true
  }

  private async copy(): Promise<void> {
    await mkdir(this.folder, { recursive: true })
    const filter = (path: string) => basename(path) !== '.git'
    if (this.example) await cp(this.example, this.folder, { recursive: true, dereference: true, filter })
    await this.git('init', '--template=')
    await this.git('add', '--all')
  }

  private async git(...args: string[]): Promise<string> {
    // Neither the person's settings nor a GIT_DIR of theirs may reach the copy.
    const env = { PATH: process.env.PATH, GIT_CONFIG_GLOBAL: devNull, GIT_CONFIG_NOSYSTEM: '1' }
    return (await run('git', args, { cwd: this.folder, env, timeout: 30_000 })).stdout
  }
}
