/*
 * Checks the script run and debug doors of a runner, and the commands suggested from a project's
 * files. The request tables build a new source around the transport handed to each row, so rows
 * share no state. Stream addresses, event parsing and suggestions are plain functions of their
 * input and need no transport.
 */
import type { Transport } from '../bridge'
import { testCalls, testOutcomes } from '../callTable'
import { debugSource, parseDebugEvents } from './debug'
import { discoverScripts, type ProjectFiles } from './discoverScripts'
import { scriptRunSource } from './scriptRuns'

const R = 'http://runner'
const scripts = (via: Transport) => scriptRunSource(R, 't', via)
const debug = (via: Transport) => debugSource(R, 't', via)

// The request lines are given relative to the base, which already ends in the workspace `w`.
testCalls({ base: `${R}/workspaces/w`, token: 't', cookies: false }, [
  ['POST /script-runs', (via) => scripts(via).start('w', { cmd: 'c' }), { sends: { cmd: 'c' } }],
  ['GET /script-runs', (via) => scripts(via).list('w')],
  ['GET /script-runs/a%2Fb', (via) => scripts(via).get('w', 'a/b')],
  [
    'POST /script-runs/r/cancel',
    (via) => scripts(via).cancel('w', 'r'),
    { answer: { status: 204 }, gives: undefined },
  ],
  ['DELETE /script-runs/r', (via) => scripts(via).forget('w', 'r')],
  ['GET /runnables', (via) => scripts(via).runnables('w')],
  ['POST /debug/sessions', (via) => debug(via).start('w', { a: 1 }), { sends: { a: 1 } }],
  ['GET /debug/sessions', (via) => debug(via).list('w')],
  [
    'POST /debug/sessions/s/cmd',
    (via) => debug(via).command('w', 's', 'next'),
    { sends: { command: 'next' } },
  ],
  [
    'POST /debug/sessions/s/breakpoints',
    (via) => debug(via).breakpoints('w', 's', 'p', [1]),
    { sends: { path: 'p', breakpoints: [1] } },
  ],
  [
    'POST /debug/sessions/s/evaluate',
    (via) => debug(via).evaluate('w', 's', 'x', 0),
    { sends: { expression: 'x', frameId: 0 } },
  ],
  ['GET /debug/sessions/s/frames/3', (via) => debug(via).frame('w', 's', 3)],
])
// A refusal with an unreadable body falls back to its status, while a success with an empty body
// is itself a failure.
testOutcomes('runs', (via) => scripts(via).list('w'), [
  [{ status: 500, body: '<html>' }, { fails: 'runner returned 500' }],
  [{ body: '' }, { fails: 'unreadable_answer' }],
])

test('a stream address carries the token when there is one', () => {
  // The `+` has to become `%2B`, since a query may read a bare plus as a space. The slash that
  // ends the base is not doubled.
  expect(scriptRunSource(`${R}/`, 'a+b').streamUrl('w', 'r')).toBe(
    `${R}/workspaces/w/script-runs/r/stream?token=a%2Bb`,
  )
  expect(debugSource(R).streamUrl('w', 's')).toBe(`${R}/workspaces/w/debug/sessions/s/stream`)
})

test('one broken debug event fails them all', () => {
  expect(parseDebugEvents('{"a":1}\n\n2\n')).toEqual([{ a: 1 }, 2])
  // The first line is good, yet nothing of it is returned.
  expect(() => parseDebugEvents('1\n{')).toThrow()
})

/**
 * `odd` is no text and is left out; `build` is empty but stays, as only the names are used.
 */
const scripted = JSON.stringify({ scripts: { test: 'x', odd: 1, build: '' } })
// With both lock files, pnpm wins. A broken `package.json` suggests nothing and does not stop the
// other files. In the Makefile, `CC:=cc` assigns a variable, `.PHONY` starts with a dot and `x`
// follows a tab, so none of them is a target; `all` stands there twice and is suggested twice.
test.each<[ProjectFiles, string[]]>([
  [{ 'package.json': scripted, 'yarn.lock': '', 'pnpm-lock.yaml': '' }, ['pnpm run test', 'pnpm run build']],
  [
    { 'package.json': '{', 'go.mod': '', 'pyproject.toml': '' },
    ['go test ./...', 'go build ./...', 'pytest'],
  ],
  [
    { 'pyproject.toml': '[tool.uv]', Makefile: 'all: a\nCC:=cc\n.PHONY: all\n\tx: y\nall:' },
    ['uv run pytest', 'make all', 'make all'],
  ],
])('the files %j suggest %j', (files, commands) =>
  expect(discoverScripts(files).map(({ cmd }) => cmd)).toEqual(commands),
)
