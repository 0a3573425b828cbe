/*
 * Checks how the doors of a machine's runner turn raw answers into a state: ok with a value, or
 * unreachable, too_old, local_only or failed. A scripted transport answers in turn and records
 * what was sent. The bodies often lack fields or hold wrong ones, to pin down what gets a fallback
 * and what spoils the whole answer; the last test turns refusals into words for a person.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { installClaudeMode, readClaudeMode } from './claudeMode'
import { readClaudeAuth, readMachineProfile, writeMachineProfile } from './profile'
import { machineSetupText, readMachineSetup, writeMachineSetup } from './setup'

const BASE = 'https://hub.example/api/nodes/n/proxy'

test('a door without a machine is not asked', async () => {
  // The peer holds a good answer, so a request sent by mistake would show as ok.
  const peer = fakePeer({ body: { privacy: 'work' } })
  await expect(readMachineProfile(' / ', 't', peer.transport)).resolves.toEqual({ kind: 'unreachable' })
  await expect(readMachineSetup('  ', 't', '', peer.transport)).resolves.toEqual({ kind: 'unreachable' })
  expect(peer.sent).toEqual([])
})

test('a token that no header can carry makes a door unreachable, and does not throw', async () => {
  const { transport } = fakePeer({ body: { privacy: 'work' } })
  // A header value can hold neither a line break nor letters beyond Latin-1, so this token fails
  // before anything could be answered.
  await expect(readMachineProfile(BASE, 'ключ\n1', transport)).resolves.toEqual({ kind: 'unreachable' })
})

test('a door is reached below its base, and gives the state after a change', async () => {
  const peer = fakePeer({ body: { privacy: 'work' } })
  // Blanks around the base and slashes at its end are cut before the path is joined to it.
  const answer = await writeMachineProfile(` ${BASE}// `, 't', 'work', peer.transport)
  expect(answer).toEqual({ kind: 'ok', value: 'work' })
  expect(peer.sent).toEqual([
    {
      line: `PUT ${BASE}/machine/profile`,
      headers: { authorization: 'Bearer t', 'content-type': 'application/json' },
      body: { privacy: 'work' },
    },
  ])
})

// A 404 gives too_old even with a message, but a 403 gives local_only just for its own error code.
// An empty message still counts as failed with 400, yet as unreachable with 503. A success with an
// unexpected body, such as "Work" with a capital, is unreachable too.
test.each<[FakeAnswer, object]>([
  ['offline', { kind: 'unreachable' }],
  [{ status: 404, body: { message: 'no' } }, { kind: 'too_old' }],
  [{ status: 403, body: { error: 'machine_setting_local_only' } }, { kind: 'local_only' }],
  [
    { status: 403, body: { error: 'other' } },
    { kind: 'failed', message: 'runner answered 403' },
  ],
  [
    { status: 400, body: { message: '' } },
    { kind: 'failed', message: '' },
  ],
  [
    { status: 503, body: { message: 'busy' } },
    { kind: 'failed', message: 'busy' },
  ],
  [{ status: 503, body: { message: '' } }, { kind: 'unreachable' }],
  [{ status: 503 }, { kind: 'unreachable' }],
  [{ body: 'hi' }, { kind: 'unreachable' }],
  [{ body: { privacy: 'Work' } }, { kind: 'unreachable' }],
])('the profile door answered %p', async (answer, expected) => {
  await expect(readMachineProfile(BASE, '', fakePeer(answer).transport)).resolves.toEqual(expected)
})

test('how Claude Code is signed in, without the fields that say nothing', async () => {
  const body = { mode: 'account', account: '', bought: '', managed: { forceLoginMethod: 'sso' } }
  const answer = await readClaudeAuth(BASE, '', fakePeer({ body }).transport)
  // toStrictEqual also fails on a key that holds undefined, so the empty account and bought must
  // be missing altogether.
  expect(answer).toStrictEqual({
    kind: 'ok',
    value: { mode: 'account', managed: { present: false, forceLoginMethod: 'sso' } },
  })
})

test('the Claude Code mode needs a clear word on whether it is installed', async () => {
  const peer = fakePeer(
    { body: { isInstalled: true, isEnabled: 1, claudeVersion: '2.1', where: 4 } },
    { body: { isEnabled: true } },
    { body: { said: ['copied', 3, 'done'] } },
  )
  // Only true itself counts for isEnabled, so the 1 reads as false; the number in where falls back
  // to an empty text.
  await expect(readClaudeMode(BASE, '', peer.transport)).resolves.toStrictEqual({
    kind: 'ok',
    value: {
      isInstalled: true,
      isEnabled: false,
      isOldClaude: false,
      claudeVersion: '2.1',
      where: '',
      next: '',
    },
  })
  // isInstalled has no fallback, so without it the whole answer is refused.
  await expect(readClaudeMode(BASE, '', peer.transport)).resolves.toEqual({ kind: 'unreachable' })
  // The 3 is no text and is dropped; the other lines keep their order.
  await expect(installClaudeMode(BASE, '', peer.transport)).resolves.toEqual({
    kind: 'ok',
    value: ['copied', 'done'],
  })
})

test('the setup of a machine behind the service', async () => {
  const peer = fakePeer({
    body: {
      os: 'darwin',
      profile: 'Work',
      ci: { on: true, how: 'act' },
      supported: { ci: true },
      problems: [1, 'x'],
    },
  })
  const answer = await writeMachineSetup('https://hub.example/', 't', { builds: true }, 'a b', peer.transport)
  // The node's id is encoded into the path, so "a b" becomes a%20b, and the body holds just the
  // changed field.
  expect(peer.sent[0]).toMatchObject({
    line: 'PATCH https://hub.example/api/nodes/a%20b/proxy/setup',
    credentials: 'include',
    body: { builds: true },
  })
  // Missing switches read as false, the unknown profile "Work" falls back to personal, and the 1
  // among the problems is dropped.
  expect(answer).toStrictEqual({
    kind: 'ok',
    value: {
      name: '',
      profile: 'personal',
      stayAwake: false,
      builds: false,
      ci: { on: true, installed: false, how: 'act' },
      lights: { on: false, known: false },
      service: { on: false },
      os: 'darwin',
      supported: {
        name: false,
        profile: false,
        stayAwake: false,
        builds: false,
        ci: true,
        lights: false,
        service: false,
      },
      problems: ['x'],
    },
  })
})

test.each<[FakeAnswer, string]>([
  [{ status: 403, body: { error: 'proxy_path_not_allowed' } }, 'Mac runs a build older than this screen.'],
  [{ status: 403, body: { error: 'not_your_machine' } }, 'Mac belongs to whoever paired it'],
  ['offline', 'Mac is not answering right now.'],
  [{ status: 409, body: { message: 'Not now.' } }, 'Not now.'],
  [{ status: 409, body: {} }, 'the machine answered 409'],
])('a person reads of a setup answered %p', async (answer, words) => {
  const refusal = await readMachineSetup(BASE, '', '', fakePeer(answer).transport)
  // The second argument is the name that the sentences use for the machine; toContain leaves room
  // for more words around the expected ones.
  expect(machineSetupText(refusal, 'Mac')).toContain(words)
})
