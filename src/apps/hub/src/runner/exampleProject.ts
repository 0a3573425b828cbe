import { cp } from 'node:fs/promises'
import { playedGit } from './playedGit'

const DAY_MS = 24 * 60 * 60_000

/** The tag of the last commit, from which played agents set out. */
export const EXAMPLE_VERSION = 'v0.3.0'

/** What each commit brings, and how many days ago it was made. */
const HISTORY: [message: string, daysAgo: number, paths: string[]][] = [
  ['Keep the menu and add up an order', 19, ['package.json', 'till']],
  ['Print a receipt for each table', 17, ['main.js', 'print', 'orders/read.js', 'orders/friday.json']],
  ['Write down how we brew', 12, ['docs']],
  ['Say what comes next, and take the orders of Saturday', 3, ['.']],
]

/** A second repository of the copy in `folder`, which played agents set out from whatever a person does to the first. */
export const keptHistory = (folder: string) => `${folder}-history`

/**
 * Copies the example project into a new folder, as a git repository with a short history: a person may try
 * anything there, and the sources of the hub stay as they are.
 */
export async function copyExample(source: string, folder: string): Promise<void> {
  await cp(source, folder, { recursive: true })
  await playedGit(folder, ['-c', 'init.defaultBranch=main', 'init', '--quiet', '--template='])
  // Git would print the Russian file name as numbers.
  await playedGit(folder, ['config', 'core.quotePath', 'false'])
  for (const [message, daysAgo, paths] of HISTORY) {
    await playedGit(folder, ['add', '--', ...paths])
    const at = new Date(Date.now() - daysAgo * DAY_MS)
    await playedGit(folder, ['commit', '--quiet', '--message', message], { at })
  }
  await playedGit(folder, ['tag', EXAMPLE_VERSION])
  await playedGit(folder, ['clone', '--quiet', '--bare', '--template=', '.', keptHistory(folder)])
}
