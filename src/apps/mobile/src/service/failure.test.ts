import { NodeRelayError, ShownError, sayFailure } from './failure'

const translate = (key: string) => `<${key}>`
const say = (failure: unknown) => sayFailure(failure, translate, 'conn.err.generic', 'machine')

let warn: jest.SpyInstance
beforeEach(() => {
  warn = jest.spyOn(console, 'warn').mockImplementation(() => undefined)
})

test.each([
  ['words for the person', new ShownError('Try tomorrow.'), 'Try tomorrow.', 0],
  ['no words', new ShownError(''), '<conn.err.generic>', 1],
  ['a known relay code', new NodeRelayError('node_offline', 503, 'gone'), '<conn.err.offline>', 1],
  ['the blocked path', new NodeRelayError(NodeRelayError.BLOCKED, 403), '<conn.err.lanesBlocked>', 1],
  ['an unknown relay code', new NodeRelayError('http_500', 500), '<conn.err.generic>', 1],
  ['the name of an object member', new NodeRelayError('constructor', 500), '<conn.err.generic>', 1],
  ['a text', 'broken', '<conn.err.generic>', 1],
])('a failure with %s', (_, failure, text, lines) => {
  warn.mockClear()
  expect(say(failure)).toBe(text)
  expect(warn).toHaveBeenCalledTimes(lines)
})

test('a failure is logged once, however many screens show it', () => {
  warn.mockClear()
  const failure = new Error('broken')
  say(failure)
  say(failure)
  expect(warn.mock.calls).toEqual([['[machine] failed', failure]])
})
