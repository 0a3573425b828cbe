import { execFile } from 'node:child_process'
import { devNull } from 'node:os'
import { promisify } from 'node:util'

const run = promisify(execFile)

/** Runs git for the example project and the agents that are played on it, and gives what it prints. */
export async function playedGit(
  folder: string,
  args: string[],
  { by = 'Robin Vale', at }: { by?: string; at?: Date } = {},
): Promise<string> {
  const email = 'example@corvane.invalid'
  const env = {
    PATH: process.env.PATH,
    // Neither the person's settings nor a GIT_DIR of theirs may have a part in it.
    GIT_CONFIG_GLOBAL: devNull,
    GIT_CONFIG_NOSYSTEM: '1',
    ...{ GIT_AUTHOR_NAME: by, GIT_AUTHOR_EMAIL: email, GIT_COMMITTER_NAME: by, GIT_COMMITTER_EMAIL: email },
    ...(at && { GIT_AUTHOR_DATE: at.toISOString(), GIT_COMMITTER_DATE: at.toISOString() }),
  }
  try {
    return (await run('git', args, { cwd: folder, env, timeout: 30_000 })).stdout
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code !== 'ENOENT') throw failure
    throw new Error('This computer has no git, which the example project and its played agents need.')
  }
}
