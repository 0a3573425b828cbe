import type { Transport } from '../../bridge'
import { testCalls, testOutcomes } from '../../callTable'
import { browserPoolSource } from './browserPool'
import { containersSource } from './containers'
import { describeToolCall, localAiSource, mergeTask, progressFraction } from './localAi'
import { worldsSource } from './worlds'

const R = 'http://runner'
const at = (path: string) => ({ base: R + path, token: 't', cookies: false })
const confirmed = { sends: { confirm: true } }
const listed = (name: string) => ({ answer: { body: { [name]: [1] } }, gives: [1] })

describe('the browser pool', () => {
  const pool = (via: Transport) => browserPoolSource(R, 't', via)
  const opened = { answer: { body: { id: 's' } }, gives: { kind: 'session', session: { id: 's' } } }
  testCalls(at('/browser'), [
    ['GET /sessions', (via) => pool(via).list()],
    ['POST /sessions', (via) => pool(via).open(), { ...opened, sends: {} }],
    [
      'GET /profiles',
      (via) => pool(via).profiles(),
      { ...listed('profiles'), gives: { kind: 'profiles', profiles: [1] } },
    ],
    ['POST /profiles', (via) => pool(via).addProfile({ a: 1 }), { sends: { a: 1 } }],
    ['PATCH /profiles/a%2Fb', (via) => pool(via).patchProfile('a/b', { a: 1 }), { sends: { a: 1 } }],
    ['DELETE /profiles/p', (via) => pool(via).forgetProfile('p'), { gives: undefined }],
    ['POST /profiles/p/signin', (via) => pool(via).signIn('p', 'u'), { ...opened, sends: { url: 'u' } }],
    ['POST /sessions/s/act', (via) => pool(via).act('s', { a: 1 }), { sends: { a: 1 } }],
    ['POST /sessions/s/step', (via) => pool(via).step('s', 'x'), { sends: { step: 'x' } }],
    [
      'GET /sessions/s/read?kind=text',
      (via) => pool(via).read('s'),
      { answer: { body: { text: 'hi' } }, gives: 'hi' },
    ],
    [
      'GET /sessions/s/shot',
      (via) => pool(via).shot('s'),
      {
        answer: { body: 'png', headers: { 'x-viewport-width': '393' } },
        gives: { url: expect.stringMatching(/^blob:/), width: 393, height: 0 },
      },
    ],
    ['POST /sessions/s/hold', (via) => pool(via).hold('s', 'me'), { sends: { by: 'me' } }],
    ['POST /sessions/s/tape', (via) => pool(via).tapeStart('s'), { sends: { on: true } }],
    ['POST /sessions/s/tape', (via) => pool(via).tapeStop('s'), { ...listed('steps'), sends: { on: false } }],
    ['GET /sessions/s/tape', (via) => pool(via).tapeSteps('s'), { answer: { body: { steps: 0 } }, gives: 0 }],
    [
      'GET /sessions/s/cdp',
      (via) => pool(via).cdp('s'),
      { answer: { body: { cdp: 'ws://x' } }, gives: 'ws://x' },
    ],
    ['DELETE /sessions/s', (via) => pool(via).close('s'), { gives: undefined }],
    ['POST /install', (via) => pool(via).install(), { sends: { confirm: false } }],
  ])
  testOutcomes('opening', (via) => pool(via).open(), [
    [{ status: 409 }, { gives: { kind: 'full', message: 'the browser pool is full', max: 0, inUse: 0 } }],
    [
      { status: 409, body: { message: 'm', max: 3, inUse: 2 } },
      { gives: { kind: 'full', message: 'm', max: 3, inUse: 2 } },
    ],
    [{ body: { browsersMissing: 1, install: 'i' } }, { gives: { kind: 'browsersMissing', install: 'i' } }],
    [{ status: 400, body: { error: 'bad' } }, { fails: 'browser sessions: 400' }],
    [{ body: '<html>' }, { fails: 'unreadable_answer' }],
  ])
  testOutcomes('profiles', (via) => pool(via).profiles(), [
    [{ status: 404 }, { gives: { kind: 'unsupported' } }],
    [{ status: 400, body: { error: 'bad' } }, { fails: 'bad' }],
  ])
  testOutcomes('the tape', (via) => pool(via).tapeSteps('s'), [
    [{ status: 500, body: { steps: 2 } }, { gives: -1 }],
  ])
})

describe('containers', () => {
  const docker = (via: Transport) => containersSource(R, 't', via)
  const prompted = { sends: {}, answer: { status: 409, body: { effect: 'e' } }, gives: { effect: 'e' } }
  testCalls(at('/docker'), [
    ['GET /status', (via) => docker(via).status()],
    ['GET /containers', (via) => docker(via).list(), { ...listed('containers'), gives: { containers: [1] } }],
    ['GET /images', (via) => docker(via).images(), listed('images')],
    ['GET /volumes', (via) => docker(via).volumes(), listed('volumes')],
    ['GET /usage', (via) => docker(via).usage()],
    ['POST /images/a%2Fb/rm', (via) => docker(via).previewRemove('image', 'a/b'), prompted],
    ['POST /volumes/v/rm', (via) => docker(via).remove('volume', 'v'), confirmed],
    [
      'GET /containers/c/logs?tail=200',
      (via) => docker(via).logs('c'),
      { answer: { body: { logs: 'l' } }, gives: 'l' },
    ],
    ['POST /containers/c/stop', (via) => docker(via).preview('c', 'stop'), prompted],
    ['POST /containers/c/stop', (via) => docker(via).act('c', 'stop'), confirmed],
  ])
  testOutcomes('status', (via) => docker(via).status(), [
    [{ status: 404 }, { gives: { available: false, reason: 'runner 404 Not Found' } }],
  ])
  testOutcomes('list', (via) => docker(via).list(), [
    [{ status: 503, body: {} }, { gives: { containers: [], unavailable: 'docker is not running' } }],
    [{ status: 500, body: {} }, { fails: 'runner 500' }],
  ])
  testOutcomes('preview', (via) => docker(via).preview('c', 'stop'), [
    [{ body: {} }, { fails: 'expected a confirmation prompt, got 200' }],
  ])
})

describe('the local model runtime', () => {
  const ai = (via: Transport) => localAiSource(`${R}/`, 't', via)
  const prompt = { action: 'a', effect: 'e' }
  const prompted = {
    sends: {},
    answer: { status: 409, body: { error: 'needs_confirmation', ...prompt } },
    gives: prompt,
  }
  testCalls(at('/local-ai'), [
    ['GET /runtime', (via) => ai(via).runtime()],
    ['POST /runtime/start', (via) => ai(via).previewStart(), prompted],
    [
      'POST /runtime/start',
      (via) => ai(via).start({ a: 1, confirm: false }),
      { sends: { a: 1, confirm: true } },
    ],
    ['POST /runtime/stop', (via) => ai(via).previewStop(), prompted],
    ['POST /runtime/stop', (via) => ai(via).stop(), confirmed],
    ['POST /runtime/model', (via) => ai(via).setModel('m'), { sends: { model: 'm' } }],
    ['POST /models/pull', (via) => ai(via).pullModel('m'), { sends: { model: 'm' } }],
    ['GET /tools', (via) => ai(via).tools()],
    ['GET /tasks', (via) => ai(via).tasks(), listed('tasks')],
    ['POST /tasks', (via) => ai(via).startTask({ a: 1 }), { sends: { a: 1 } }],
    ['GET /tasks/a%2Fb?after=0', (via) => ai(via).task('a/b')],
    ['POST /tasks/k/cancel', (via) => ai(via).cancel('k'), { sends: {} }],
    ['POST /tasks/k/apply', (via) => ai(via).previewApply('k'), prompted],
    ['POST /tasks/k/apply', (via) => ai(via).apply('k'), confirmed],
    ['POST /tasks/k/reject', (via) => ai(via).reject('k'), { sends: {} }],
  ])
  testOutcomes('preview', (via) => ai(via).previewApply('k'), [
    [{ body: prompt }, { fails: { name: 'LocalAiError', code: 'http_200', message: 'runner 200' } }],
    [
      { status: 409, body: { error: 'dirty', paths: ['a'], ...prompt } },
      { fails: { code: 'dirty', status: 409, paths: ['a'] } },
    ],
  ])

  test('pages of one task join without repeats', () => {
    const page = (id: string, ...seqs: number[]) => ({ id, events: seqs.map((seq) => ({ seq })) })
    expect(mergeTask(page('a', 1, 7), page('a', 6, 7, 8))).toEqual(page('a', 1, 7, 8))
    expect(mergeTask(page('a', 7), page('b', 1))).toEqual(page('b', 1))
  })

  test('tool calls and progress are told briefly', () => {
    expect(
      [{ name: 'grep', args: { path: '', query: 'x' } }, { name: 'ls' }, {}].map(describeToolCall),
    ).toEqual(['grep x', 'ls', ''])
    expect(
      [{ completed: 30, total: 20 }, { completed: 1, total: 4 }, { total: 0, done: true }, null].map(
        progressFraction,
      ),
    ).toEqual([1, 0.25, 1, null])
  })
})

describe('task worlds', () => {
  const worlds = (via: Transport) => worldsSource(R, 't', via)
  testCalls(at(''), [
    [
      'GET /worlds',
      (via) => worlds(via).list(),
      {
        answer: { status: 503, body: {} },
        gives: { worlds: [], unavailable: 'this runner has no task worlds' },
      },
    ],
    ['POST /worlds', (via) => worlds(via).create('r', 'b'), { sends: { repo: 'r', branch: 'b' } }],
    ['POST /worlds/a%2Fb/up', (via) => worlds(via).up('a/b')],
    ['POST /worlds/w/sleep', (via) => worlds(via).sleep('w')],
    ['POST /worlds/w/reset', (via) => worlds(via).reset('w'), confirmed],
    ['POST /worlds/w/install', (via) => worlds(via).reinstall('w')],
    [
      'DELETE /worlds/w',
      (via) => worlds(via).previewRemove('w'),
      { answer: { status: 409, body: { message: 'Sure?' } }, gives: 'Sure?' },
    ],
    [
      'DELETE /worlds/w',
      (via) => worlds(via).remove('w'),
      { ...confirmed, answer: { body: { warning: 'kept' } }, gives: 'kept' },
    ],
  ])
  testOutcomes('removal', (via) => worlds(via).remove('w'), [
    [{ body: 'done' }, { gives: '' }],
    [{ status: 500 }, { fails: 'runner 500 Internal Server Error' }],
  ])
})
