import { fireEvent, screen } from '@testing-library/react-native'
import { createFixtureAdapter } from '../../data/demo/demoAdapter'
import { setDataPort } from '../../data/port/currentPort'
import { draw } from '../../testing/draw'
import type { Ask } from '../asks'
import { GATEWAY_HOST, GATEWAY_PREFIX, readGatewayAction } from '../gatewayAction'
import { AskCard } from './AskCard'
import { GateCard } from './GateCard'

const PLAIN: Ask = { id: 'a', subject: 'Which?', createdAt: 0 }
const gateway = (action: unknown) => GATEWAY_PREFIX + JSON.stringify(action)
const UNSIGNED = {
  ...PLAIN,
  origin: { host: GATEWAY_HOST },
  options: ['Always here'],
  body: gateway({ kind: 'machine_run', command: 'ls \u202E' }),
}
const GUARDED = { ...UNSIGNED, humanLoop: { payloadDigest: 'd' } }
const step = (href: string, delegable = false): Ask => ({
  ...PLAIN,
  options: ['x'],
  step: { href, gate: 'other', delegable },
})

const GATE = { id: 'g', lane: 'l', subject: 'Push?', nodeId: 'm', machine: 'm' }

const nothing = () => {}
const expectButtons = (labels: string[]) => {
  expect(screen.queryAllByRole('button')).toHaveLength(labels.length)
  for (const name of labels) expect(screen.getByRole('button', { name })).toBeTruthy()
}

beforeEach(() => setDataPort(createFixtureAdapter()))

test('an action is read into facts, none of which gets lost', () => {
  const sent = {
    kind: 'machine_containers',
    timeout: 30,
    preview: 'p',
    input: ['i'],
    action: 'prune',
    repoId: 'r',
    project: 'x',
    empty: '',
  }
  expect(readGatewayAction(gateway(sent))).toMatchObject({
    project: 'r',
    run: '["i"]',
    extra: [
      { key: 'action', value: 'prune' },
      { key: 'preview', value: 'p' },
      { key: 'timeout', value: '30' },
    ],
  })
  for (const none of [[], null, { kind: '' }]) expect(readGatewayAction(gateway(none))).toBeNull()
})

test.each([
  [GUARDED, false, ['Always here', 'Deny', 'Approve']],
  [GUARDED, true, ['Deny', 'Read it all to approve']],
  [UNSIGNED, false, ['Deny']],
  [PLAIN, true, ['No', 'Approve']],
  [step('https://pay.example/x', true), false, ['Open pay.example', 'I did it', 'Do it for me', "I can't"]],
  // The first "a" is Cyrillic.
  [step('https://p\u0430y.example/x'), false, ['Open xn--py-7kc.example', 'I did it', "I can't"]],
  [step('/tasks'), false, ['Open', 'I did it', "I can't"]],
  ...[
    '//evil.example',
    '/\\evil.example',
    '/\t/evil.example',
    'https://pay.example:checkout@evil.example/',
    'https://pay.example\u2044x.evil.example/',
    'http://pay.example/',
    `https://${'\u4e00'.repeat(300)}.example/`,
  ].map((href): [Ask, boolean, string[]] => [step(href), false, ['I did it', "I can't"]]),
])('an ask offers only the answers that it may (case %#)', (ask, compact, labels) => {
  draw(<AskCard ask={ask} compact={compact} onVerdict={nothing} onReview={compact ? nothing : undefined} />)
  expectButtons(labels)
})

test.each([
  [PLAIN, 'Send', { approved: true }],
  [PLAIN, 'No', { approved: false }],
  [{ ...PLAIN, humanLoop: GUARDED.humanLoop }, 'Approve', { approved: true, expectedDigest: 'd' }],
  [GUARDED, 'Always here', { approved: true, choice: 'Always here', expectedDigest: 'd' }],
  [step('/x', true), 'Do it for me', { approved: true, resolution: 'delegated' }],
])('typed words ride with the answer (case %#)', (ask, label, verdict) => {
  const onVerdict = jest.fn()
  draw(<AskCard ask={ask} onVerdict={onVerdict} />)
  fireEvent.changeText(screen.getByDisplayValue(''), ' blue ')
  fireEvent.press(screen.getByText(label))
  expect(onVerdict.mock.calls).toEqual([[{ ...verdict, answer: 'blue' }]])
})

test.each([
  (subject: string) => <AskCard compact ask={{ ...PLAIN, subject }} onVerdict={nothing} />,
  (body: string) => <AskCard compact ask={{ ...PLAIN, body }} onVerdict={nothing} />,
  (subject: string) => (
    <AskCard compact ask={{ ...PLAIN, subject, body: gateway({ kind: 'run' }) }} onVerdict={nothing} />
  ),
  (subject: string) => (
    <GateCard compact request={{ ...GATE, subject }} onApprove={nothing} onReject={nothing} />
  ),
])('the short form shows all that its Approve stands for, and what hides in it (case %#)', (card) => {
  draw(card('⚠️ Tidy up \u202E'))
  expect(screen.getByRole('button', { name: 'Approve' })).toBeTruthy()
  expect(screen.getByText('⚠️ Tidy up <U+202E>').props.numberOfLines).toBeUndefined()
})

test('words stay with their ask, also when its card was taken down', () => {
  const card = (ask: Ask) => <AskCard ask={ask} onVerdict={nothing} />
  const { unmount } = draw(card(PLAIN))
  fireEvent.changeText(screen.getByDisplayValue(''), 'blue')
  screen.rerender(card({ ...GUARDED, id: 'b' }))
  expect(screen.getByDisplayValue('')).toBeTruthy()
  expect(screen.getByText('ls <U+202E>')).toBeTruthy()
  unmount()
  draw(card(PLAIN))
  expect(screen.getByDisplayValue('blue')).toBeTruthy()
})

test.each([
  [{ expiresAt: '2020-01-01T00:00:00Z', state: 'expired' }, false, ['Ask again'], 0],
  // Only by the phone's clock.
  [{ expiresAt: '2020-01-01T00:00:00Z' }, false, ['Ask again', 'Deny', 'Approve'], 0],
  [{ state: 'expired', orphaned: true }, false, ['Deny', 'Approve'], 2],
  [{}, false, ['Deny', 'Approve'], 0],
  [{}, true, ['Deny', 'Approve'], 2],
])('a gate that is %j (busy: %s) offers %j', (state, busy, labels, disabled) => {
  const request = { ...GATE, ...state }
  draw(<GateCard request={request} busy={busy} onApprove={nothing} onReject={nothing} onRenew={nothing} />)
  expectButtons(labels)
  expect(screen.queryAllByRole('button', { disabled: true })).toHaveLength(disabled)
})
