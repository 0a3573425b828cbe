/*
 * Checks which Wrangler config is chosen for an entry file, and which bindings and variables come
 * out of it. The TOML cases go through `readWrangler`, so they cover the TOML reader and the
 * filter on variable types together. The last table shows that JSON which is cut short or is no
 * object yields no variables instead of throwing.
 */
import { processorMs } from '../../processorMs'
import { findWranglerConfig, readWrangler } from './wrangler'

test.each([
  [['wrangler.toml'], 'wrangler.toml'],
  [['a/wrangler.json', 'a/wrangler.toml'], 'a/wrangler.toml'],
  [['a/wrangler.example.toml', 'a/wrangler.jsonc'], 'a/wrangler.jsonc'],
  [['wrangler.toml', 'a/wrangler.example.toml'], 'a/wrangler.example.toml'],
  [['b/wrangler.toml'], null],
])('among %j the config of a/src/index.ts is %s', (paths, found) => {
  expect(findWranglerConfig('a/src/index.ts', paths)).toBe(found)
})

test('TOML gives bindings and vars, and what is quoted is never syntax', () => {
  const text = String.raw`
kv_namespaces = [ # it's a list
  { binding = "A,]", id = "x\"]" },
  { binding = 'B' },
]
[[queues.producers]]
binding = "Q"
[[durable_objects.bindings]]
name = "D"
[vars]
OPEN = "a [ b"
COLOUR = "red #f00" # the comment
"N" = 3.50
ON = true
LIST = [1]
DATE = 2025-01-01`
  // With CRLF line ends a stray `\r` would show up in a value. `LIST` and `DATE` are missing below
  // because only strings, numbers and booleans become vars.
  expect(readWrangler('wrangler.toml', text.replaceAll('\n', '\r\n'))).toEqual({
    file: 'wrangler.toml',
    bindings: { kv: ['A,]', 'B'], queues: ['Q'], durableObjects: ['D'] },
    vars: { OPEN: 'a [ b', COLOUR: 'red #f00', N: '3.5', ON: 'true' },
  })
})

test('a list of many lines is read at once', () => {
  const started = processorMs()
  readWrangler('wrangler.toml', `a = [\n${'1,\n'.repeat(5000)}`)
  expect(processorMs() - started).toBeLessThan(1000)
})

test.each(['a = "\\e"', 'a = 1\n[a]\nb = 2', 'a = ""\n[a.b]'])('the TOML %j cannot be read', (text) => {
  expect(() => readWrangler('wrangler.toml', text)).toThrow()
})

test('no name in a config reaches a prototype', () => {
  const text = '[__proto__]\nbad = 1\n[[l]]\n[l.constructor.prototype]\nbad = 1\n[vars]\n__proto__ = "x"'
  expect(Object.entries(readWrangler('wrangler.toml', text).vars)).toEqual([['__proto__', 'x']])
  // An array inherits from both `Array.prototype` and `Object.prototype`, so this one look finds a
  // leak into either.
  expect('bad' in []).toBe(false)
})

test.each([
  ['{ // c\n "vars": { "A": "x, ] //y", /* c */ }, }', { A: 'x, ] //y' }],
  ['{ "vars": ', {}],
  ['[1]', {}],
])('the JSON config %j has the vars %j', (text, vars) => {
  expect(readWrangler('wrangler.jsonc', text).vars).toEqual(vars)
})
