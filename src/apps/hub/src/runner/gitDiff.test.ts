/*
 * Makes two commits in a temporary repository, parses what `git show` prints for the second, and
 * compares paths, statuses and line counts with git's own.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { devNull, tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { parseUnifiedDiff } from '@corvane/core/agents/edits/unifiedDiff'

test('the diff parser reads what git itself prints, and counts as git does', () => {
  const folder = mkdtempSync(join(tmpdir(), 'diff-'))
  // This replaces the whole environment, so a person's diff settings or GIT_DIR cannot change the
  // output.
  const env = { PATH: process.env.PATH, GIT_CONFIG_GLOBAL: devNull, GIT_CONFIG_NOSYSTEM: '1' }
  const git = (...args: string[]) =>
    execFileSync('git', ['-c', 'user.name=Kim', '-c', 'user.email=kim@corvane.example', ...args], {
      cwd: folder,
      env,
      encoding: 'utf8',
      stdio: 'pipe',
    })
  const commit = (files: Record<string, string>) => {
    for (const [path, text] of Object.entries(files)) {
      mkdirSync(dirname(join(folder, path)), { recursive: true })
      writeFileSync(join(folder, path), text)
    }
    git('add', '--all')
    // The message holds a line like a file header, which must not be parsed as a file.
    git('commit', '-m', 'Change\n\n--- a/not-a-file')
  }
  try {
    git('init')
    // Removing "-- note" prints "--- note", and adding "++ more" prints "+++ more": both look like
    // headers inside a hunk. The NUL makes git treat a file as binary.
    commit({
      'gone.txt': 'bye\n',
      'old.txt': 'stays\nas\nit is\n',
      'query.sql': '-- note\nend',
      'plan b/x.txt': '1\n',
      'чай.bin': '\0a',
    })
    rmSync(join(folder, 'gone.txt'))
    renameSync(join(folder, 'old.txt'), join(folder, 'новое имя.txt'))
    commit({
      'query.sql': '++ more\r\nend\n',
      'plan b/x.txt': '2\n',
      'чай.bin': '\0b',
      'say "hi".md': 'hi\n',
      empty: '',
    })

    const files = parseUnifiedDiff(git('show'))
    expect(files.map(({ path, oldPath, status }) => [path, status, oldPath])).toEqual([
      ['empty', 'added', undefined],
      ['gone.txt', 'deleted', undefined],
      ['plan b/x.txt', 'modified', undefined],
      ['query.sql', 'modified', undefined],
      ['say "hi".md', 'added', undefined],
      ['новое имя.txt', 'renamed', 'old.txt'],
      ['чай.bin', 'binary', undefined],
    ])
    // Binary files count as "-", which becomes NaN and then 0. Both lists must keep git's path
    // order.
    const counted = git('diff', '--numstat', 'HEAD~', 'HEAD').trim().split('\n')
    expect(files.map(({ added, deleted }) => [added, deleted])).toEqual(
      counted.map((line) => line.split('\t', 2).map((count) => Number(count) || 0)),
    )
    // "end" is removed and added again because only the new text ends in a newline. The carriage
    // return after "++ more" is dropped.
    expect(files[3]?.hunks[0]?.lines).toEqual([
      { kind: 'del', text: '-- note', oldNo: 1 },
      { kind: 'del', text: 'end', oldNo: 2 },
      { kind: 'note', text: 'No newline at end of file' },
      { kind: 'add', text: '++ more', newNo: 1 },
      { kind: 'add', text: 'end', newNo: 2 },
    ])
  } finally {
    // Runs after a failed expectation too, so no repository is left behind.
    rmSync(folder, { recursive: true })
  }
}, 30_000)
