/*
 * Pins the exact paths and socket addresses that the builders produce, including the order of the
 * parameters and which of them vanish when a value is empty.
 */
import { plainTermPath, screenWsUrl, termWsUrl, wsTermPath } from './address'

const RELAY = 'https://hub.example/api/nodes/n/proxy/'

test('the parameters stand in the order that runners expect', () => {
  const all = {
    cwd: '/a b',
    thread: 'th',
    approvals: 'ask',
    access: 'write',
    read: '0',
    account: 'acc',
    first: 'hi',
    marks: true,
    wheel: true,
    watch: true,
    closed: true,
    boot: 'b',
  }
  // `watch` comes out as `take=0`, and `refused=1` is there only because a `resume` value is
  // given.
  expect(wsTermPath('w/1', 'claude', 't k', 's1', 'r1', true, 'd', 'm', all)).toBe(
    '/workspaces/w%2F1/term?cmd=claude&hello=1&sid=s1&attach=1&resume=r1&refused=1&desk=d&model=m' +
      '&cwd=%2Fa%20b&thread=th&approvals=ask&access=write&read=0&account=acc&first=hi&marks=1' +
      '&wheel=1&take=0&closed=1&boot=b&token=t%20k',
  )
})

test('a parameter that hangs on a missing one is left out', () => {
  // `attach` needs a sid, `read` needs `access` and `watch` needs `wheel`; none of those is given.
  const query = wsTermPath('w', 'shell', '', '', '', true, '', '', { read: '0', watch: true })
  expect(query).toBe('/workspaces/w/term?cmd=shell&hello=1')
})

test('socket addresses of a workspace, of the plain terminal and of the screen', () => {
  expect(termWsUrl(RELAY, 'w', 'shell', 't')).toBe(
    'wss://hub.example/api/nodes/n/proxy/workspaces/w/term?cmd=shell&hello=1&token=t',
  )
  // With an empty workspace the command and the sid are ignored.
  expect(termWsUrl(RELAY, '', 'shell', 't k', 's1')).toBe(
    'wss://hub.example/api/nodes/n/proxy/ws?token=t%20k',
  )
  expect(plainTermPath('')).toBe('/ws')
  // 0.2 rounds to 0 and is raised to 1.
  expect(screenWsUrl('http://a.example', 't', 0.2)).toBe('ws://a.example/screen/stream?fps=1&token=t')
  expect(screenWsUrl('http://a.example', '', 29.6)).toBe('ws://a.example/screen/stream?fps=30')
})
