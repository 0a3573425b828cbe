/*
 * Checks which program a terminal starts and with what environment. Before each test `process.env`
 * is replaced by a copy whose `PATH` holds just one folder of empty executables, so the tools
 * installed on this computer have no influence; the original object is put back afterwards.
 */
import { execFileSync } from 'node:child_process'
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { agentTools, programFor, shellEnvironment } from './programs'

const environment = process.env
let bin: string

beforeEach(() => {
  bin = mkdtempSync(join(tmpdir(), 'tools-'))
  for (const name of ['claude', 'codex', 'rm']) {
    writeFileSync(join(bin, name), '')
    chmodSync(join(bin, name), 0o755)
  }
  process.env = { ...environment, PATH: bin }
})

afterEach(() => {
  process.env = environment
  rmSync(bin, { recursive: true })
})

// The columns after the tool are the new thread, the one to resume, the arguments and the thread
// known in advance. `--allow-all` starts with a dash, so it is dropped and never reaches the tool
// as an option.
test.each([
  ['claude', '', '', [], undefined],
  ['claude', '3f2a-1', '', ['--session-id', '3f2a-1'], '3f2a-1'],
  ['claude', '3f2a-1', '77-b', ['--resume', '77-b'], '77-b'],
  ['claude', '', 'last', ['--continue'], undefined],
  ['claude', '--allow-all', '--allow-all', [], undefined],
  ['codex', '3f2a-1', '', [], undefined],
  ['codex', '', '77-b', ['resume', '77-b'], '77-b'],
  ['codex', '', 'last', ['resume', '--last'], undefined],
])('%s with the thread "%s" and "%s" to resume', (cmd, thread, resume, args, known) => {
  expect(programFor(cmd, thread, resume)).toEqual({ file: join(bin, cmd), args, thread: known })
})

// `rm` is executable in the folder, yet refused for its name.
test('only known tools can be started, and one that is not here is played', () => {
  expect(programFor('rm', '', '')).toBeNull()
  const { file, args } = programFor('gemini', '', '')!
  const said = execFileSync(file, args, { input: 'echo $((6 * 7))\n', encoding: 'utf8' })
  expect(said).toMatch(/no gemini, so the local hub plays it.\n> A real gemini/)
  expect(said).not.toContain('42')
  expect(agentTools()).toMatchObject({ claude: { installed: true }, gemini: { installed: false } })
})

test('a shell has the environment of the person, not that of npm and the hub', () => {
  const own = { LANG: 'ru_RU.UTF-8', EDITOR: 'nano', PATH: '/home/robin/bin:/usr/bin' }
  const added = { HUB_CONTROL_KEY: 'secret', PORT: '4173', npm_config_prefix: '/usr', INIT_CWD: '/app' }
  const PATH = `/app/node_modules/.bin:/usr/lib/node-gyp-bin:${own.PATH}`
  expect(shellEnvironment({ ...own, ...added, PATH })).toEqual({
    ...own,
    TERM: 'xterm-256color',
    PAGER: 'cat',
    HISTFILE: '',
  })
})
