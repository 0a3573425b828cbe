/*
 * Pins the notice for each kind of sandbox report, from none at all to one that names neither a
 * usable tool nor a known reason.
 */
import { type SandboxReport, sandboxNoticeText } from './sandboxGap'

const needs = (tools: string) => `Commands need ${tools} on this machine to run in the sandbox.`
const state = 'unavailable'

// 'rm -rf' has a space, 'a/b' a slash and the last name 41 characters, so all are dropped.
// 'AppArmor' fails the exact, lower-case match.
test.each<[SandboxReport['sandbox'], string | null]>([
  [undefined, null],
  [{ state: 'ok', missing: ['bwrap'] }, null],
  [{ state, missing: ['bwrap'], reason: 'apparmor' }, needs('bwrap')],
  [{ state, missing: ['bwrap', 'socat'] }, needs('bwrap and socat')],
  [{ state, missing: ['a', 'rm -rf', 'b', 'c'] }, needs('a, b and c')],
  [
    { state, missing: ['a/b', 'x'.repeat(41)], reason: 'apparmor' },
    'Commands need an AppArmor rule for bubblewrap on this machine.',
  ],
  [{ state, reason: 'AppArmor' }, 'Commands cannot run in the sandbox on this machine.'],
])('the notice for the sandbox %j', (sandbox, notice) => {
  expect(sandboxNoticeText({ sandbox })).toBe(notice)
})
