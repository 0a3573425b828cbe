/*
 * Checks the unpushed-work calls, the choice of the copy to show, and the exact sentences written
 * about a copy. The call tables run each request against a given answer and compare what was sent
 * and what came out. The later tests build copies with `copy`, changing only the facts that matter
 * to the case, and feed them to the pure functions. Because the expected sentences are spelled out
 * in full, a change of wording has to be made here as well.
 */
import { testCalls, testOutcomes } from '../../callTable'
import { fetchUnpushed, fetchWorkspaceUnpushed, postUnpushedPush } from './client'
import { stripCopy, type UnpushedCopy, unpushedCopy, unpushedOff, worstCopy } from './copies'
import { ageWords, projectFolder, unpushedChipWords, unpushedLine, unpushedSavedWords } from './words'

const R = 'http://runner'
/**
 * A copy at risk with no saved copy yet: 1 commit and 2 files make the '3 changes' below, and an
 * age of 61 minutes makes '1h 1m'. It goes through the real reader, so fields left out get the
 * same defaults as in a runner's answer.
 */
const copy = (facts: Partial<UnpushedCopy> = {}) =>
  unpushedCopy({
    path: '/a/app',
    branch: 'fix',
    ahead: 1,
    dirty: 2,
    protected: true,
    remote: 'origin',
    wipRef: 'wip/x',
    level: 'ok',
    ageMinutes: 61,
    ...facts,
  })!
/**
 * Starts from the switched-off report, whose other fields equal the reader's defaults, so it
 * matches what an answer holding only `copies` is read as.
 */
const report = (...copies: UnpushedCopy[]) => ({ ...unpushedOff(''), enabled: true, copies })

testCalls({ base: R, token: 't', cookies: true }, [
  [
    'GET /unpushed',
    (via) => fetchUnpushed(R, 't', via),
    { answer: { body: { copies: [copy()] } }, gives: report(copy()) },
  ],
  [
    'GET /workspaces/a%2Fb/unpushed',
    (via) => fetchWorkspaceUnpushed(R, 't', 'a/b', via),
    { gives: report() },
  ],
  [
    'POST /unpushed/push',
    (via) => postUnpushedPush(R, 't', '/a', via),
    { sends: { path: '/a' }, answer: { body: { copy: copy() } }, gives: copy() },
  ],
])
// Without a message in the body the standard reason is used; with one, the runner's own words win.
// Being offline is still an error.
testOutcomes('report', (via) => fetchUnpushed(R, 't', via), [
  [{ status: 404 }, { gives: unpushedOff('this runner does not watch unpushed work yet') }],
  [{ status: 503, body: { message: 'off' } }, { gives: unpushedOff('off') }],
  ['offline', { fails: 'Network request failed' }],
])
// The second row is a success status without a `copy` in the body, which must not pass for a save.
testOutcomes('save', (via) => postUnpushedPush(R, 't', '/a', via), [
  [{ status: 502, body: { error: 'push_failed' } }, { fails: 'the runner could not save this copy' }],
  [{ body: {} }, { fails: 'the runner answered 200' }],
])

// The transport's promise never settles, so only the time limits can end these calls. `catch` is
// attached before the clock moves, so the rejections have a handler. Moving it by 100 seconds
// passes both the 30 second limit of the read and the 100 second limit of the save.
test('a silent runner is given up', async () => {
  jest.useFakeTimers()
  const silent = () => new Promise<Response>(() => {})
  const failures = [fetchUnpushed(R, 't', silent), postUnpushedPush(R, 't', '/a', silent)].map((call) =>
    call.catch(({ message }) => message),
  )
  jest.advanceTimersByTime(100_000)
  jest.useRealTimers()
  expect(await Promise.all(failures)).toEqual([
    'the runner did not answer in 30 seconds',
    'the runner did not answer in 100 seconds',
  ])
})

// Pins the edges: 45.7 is cut and not rounded, 60 drops its zero minutes, and 2879 is the last
// minute told in hours before 2880 (48 hours) turns to days. A path made of separators alone has
// no last folder, so it is given back whole.
test('ages and folders are short', () => {
  expect([0.5, 45.7, 60, 2879, 2880].map(ageWords)).toEqual([
    'under a minute',
    '45m',
    '1h',
    '47h 59m',
    '2 days',
  ])
  expect(['C:\\a\\app\\/', '//'].map(projectFolder)).toEqual(['app', '//'])
})

test('the strip shows what needs attention, else the calm copy that has waited longest', () => {
  const [failed, waiting, longer] = [
    copy({ protected: false, ageMinutes: 1 }),
    copy({ covered: true, sinceMinutes: 60, ageMinutes: 99 }),
    copy({ covered: true, sinceMinutes: 90 }),
  ]
  // The third copy is unprotected but has nothing ahead or dirty, so it is no candidate. Of the
  // other two, age decides: 99 minutes against the default 61.
  expect(worstCopy(report(longer, waiting, copy({ ahead: 0, dirty: 0, protected: false })))).toBe(waiting)
  // An unprotected copy comes first even at 1 minute against 99.
  expect(stripCopy(report(waiting, failed))).toBe(failed)
  // The oldest copy here needs no attention, so the strip turns to the calm ones and compares
  // `sinceMinutes`, 90 against 60, not age.
  expect(stripCopy(report(waiting, longer))).toBe(longer)
  // The default copy is neither alarming nor saved, so nothing is shown; a disabled report hides
  // even a failed copy.
  expect([stripCopy(report(copy())), stripCopy({ ...report(failed), enabled: false })]).toEqual([null, null])
})

const wipAt = '2026-01-01T12:30:00Z'
/**
 * Formatted with the same options as the code under test, so the rows hold in whatever time zone
 * and locale the tests run.
 */
const time = new Date(wipAt).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' })

// Each row gives the changed facts, then tone, state, explanation and chip sentence. In the fourth
// row nothing is marked covered, yet a copy with 0 uncovered, level 'ok' and 60 minutes of waiting
// counts as calm. The last two rows differ only in the reason: one that speaks of a missing
// remote, in either language and any case, turns a red failure into a yellow local copy, though
// `remote` is filled.
test.each<[Partial<UnpushedCopy>, string, string, string, string]>([
  [
    {},
    'yellow',
    'no copy for 1h 1m',
    'The runner saves it to a wip/ branch within 15 minutes',
    '3 changes are only on this computer',
  ],
  [
    { covered: true, wipAt },
    'calm',
    `saved ${time}`,
    `Every change is saved in origin/wip/x (${time}), so nothing lives only on this disk; the branch itself still holds none of it`,
    '3 changes are backed up in the cloud as a draft',
  ],
  [
    { wipAt, uncovered: 1, level: 'red' },
    'red',
    `1 not in the ${time} copy`,
    `A copy is saved in origin/wip/x (${time}), but 1 change is newer than it, the oldest 1h 1m ago`,
    '1 change is only on this computer',
  ],
  [
    { wipAt, uncovered: 0, sinceMinutes: 60 },
    'calm',
    `0 not in the ${time} copy`,
    `A copy is saved in origin/wip/x (${time})`,
    '3 changes are backed up in the cloud as a draft',
  ],
  [
    { protected: false, reason: ' denied ', detached: true },
    'red',
    'no copy for 1h 1m',
    'The runner could not save it to the remote (denied)',
    '3 changes are only on this computer, and the cloud backup failed, and this folder is not on a branch',
  ],
  [
    { protected: false, reason: 'НЕТ УДАЛЁННОГО РЕПОЗИТОРИЯ', detached: true },
    'yellow',
    'no copy for 1h 1m',
    'It has no remote, so a push cannot protect it: connect GitHub or keep it local',
    '3 changes are only on this computer, and this folder is not linked to GitHub',
  ],
])('a copy with %j is %s', (facts, tone, state, explanation, sentence) => {
  const title = `1 commit not pushed, 2 files not committed. ${explanation}. Folder: /a/app`
  expect(unpushedLine(copy(facts))).toMatchObject({ project: 'app', tone, state, title })
  expect(unpushedChipWords(copy(facts)).sentence).toBe(sentence)
})

// With both counts at zero the line falls back to 'work not pushed', and a head without a branch
// is shown by its first 7 characters.
test('a line tells what is no risk', () => {
  const { label, title } = unpushedLine(
    copy({ ahead: 0, dirty: 0, branch: '', head: 'abcdef0123', behind: 2, sameAsUpstream: 1 }),
  )
  expect(label).toBe('work not pushed · no copy for 1h 1m · detached abcdef0 · 2 behind')
  expect(title).toContain(
    '. 1 more changed file already match the upstream branch and are not counted. The branch is 2 commits behind its upstream: not a risk, pull when convenient. Folder',
  )
})

// Three cases: an ordinary branch, whose commits are sent too, a protected one, and a folder
// without a branch. The last two get the same remark before and after the save, the detached one
// in another tense.
test.each<[Partial<UnpushedCopy>, string, string]>([
  [{}, 'now and send the commits of fix to GitHub.', ''],
  [
    { branch: 'main' },
    'now. The main branch itself changes only through a pull request.',
    ' The main branch itself changes only through a pull request.',
  ],
  [
    { branch: '', head: 'abc' },
    'now. This folder is not on a branch, so only the backup is saved.',
    ' This folder is not on a branch, so only the backup was saved.',
  ],
])('a save of %j says where the commits go', (facts, before, after) => {
  expect(unpushedChipWords(copy(facts)).actionTitle).toBe(`Back up these changes to the cloud ${before}`)
  expect(unpushedSavedWords(copy(facts))).toBe(`Saved to the cloud.${after}`)
})
