/*
 * Checks what a small project answers when it is built and run in the test's own process, and
 * whether that answer counts as the one a server would give. The helper puts a request body and
 * optional top-level code into a.ts, builds it beside two fixed files and returns the result of a
 * single run. The cases then compare parity, error place and response body: first imports and
 * server features that are lacking, then export order, JSX comments and namespaces.
 */
import { jobFor } from '../job'
import { buildModules } from './build'
import { runBuilt } from './runBuilt'

async function run(body: string, top = '') {
  const files = {
    'a.ts': `${top}\nexport default { async fetch() {\n${body}\n} }`,
    'broken.ts': '\nconst = 1',
    'words.ts': "export const word = 'чай'",
  }
  const job = jobFor(files, 'a.ts', { method: 'GET', path: '/', body: '', headers: '', vars: '' })
  // biome-ignore lint/security/noGlobalEval: this is how the sandbox page runs a project
  const evaluate = (script: string) => globalThis.eval(script)
  // Each run starts with empty bindings, so no case sees what another stored.
  return (await runBuilt({ modules: buildModules(files), job, stored: new Map() }, evaluate)).result
}
const answer = (value: string) => `return new Response(${value})`

test.each([
  ['no file', "await import('./none')", { kind: 'exception', at: { file: 'a.ts', line: 3 } }],
  ['a broken file', "await import('./broken')", { kind: 'exception', at: { file: 'broken.ts', line: 2 } }],
])('a request that imports %s needs a server', async (_, body, error) => {
  expect(await run(body)).toMatchObject({ parity: 'needs-server', error })
})

// The calls fail in different spots: the package while its specifier is resolved, fetch in its
// replacement, caches on reading a property and WebSocket on construction.
test.each([
  "import('left-pad')",
  "fetch('https://a.example')",
  "caches.default.match('https://a.example')",
  "new WebSocket('wss://a.example')",
])('an answer that was made without %s needs a server', async (call) => {
  expect(await run(`await ${call}`)).toMatchObject({
    parity: 'needs-server',
    error: { kind: 'unsupported', at: { line: 3 } },
  })
  // The worker swallows the failure and answers normally, yet parity must still say needs-server:
  // the run remembers that something was lacking, whether or not the error reached the top.
  expect(await run(`try { await ${call} } catch { ${answer("'plain'")} }`)).toMatchObject({
    parity: 'needs-server',
    response: { body: 'plain' },
  })
})

test('a file of the project can be imported during a request', async () => {
  expect(await run(answer("(await import('./words')).word"))).toMatchObject({
    parity: 'checked-locally',
    response: { body: 'чай' },
  })
})

// The second case assigns count after its declaration, so the export must give 2 and not the
// initial 1. The third has export syntax inside a string, which must stay text.
test.each([
  ['export { /* here, */ word, word as same }; const word = "чай"', 'same', 'чай'],
  ['export { f }\nfunction f() {}\nexport { count }; let count = 1\ncount = 2 // last', 'count', '2'],
  ['const text = "export { text }"; export { text }', 'text', 'export { text }'],
])('an export may stand above what it names: %s', async (top, name, value) => {
  // The file imports itself, which gives the exports of the already loaded module. String() lets
  // the number 2 be compared as a body.
  expect(await run(answer(`String((await import('./a')).${name})`), top)).toMatchObject({
    parity: 'checked-locally',
    response: { body: value },
  })
})

test('a comment names who makes the elements of a file', () => {
  const code = (source: string) => buildModules({ 'a.jsx': source }).get('a.jsx')
  const own = code('/** @jsx h @jsxFrag Many */\nconst a = <><b /></>')
  // The fragment becomes the first argument of h, so both names from the comment show up in the
  // one call.
  expect(own).toMatchObject({ code: expect.stringContaining("h(Many, null, h('b'") })
  expect(code('/** @jsxImportSource tea */\nconst a = <b />')).toMatchObject({
    code: expect.stringContaining('tea/jsx-runtime'),
  })
})

// These blocks leave something to run: a value, a function, an enum or an assignment. Types nested
// in them, or quotes in a pattern before them, must not hide that.
test.each([
  "namespace Api { export const word = 'x' }",
  'class Api {}\nexport namespace Api.Deep { type A = { class: 1 }; export namespace B { export function f() {} } }',
  'const quote = /["`]/; declare const a: { b: 1 }; module Api { export enum Word { A } }',
  'let count = 0\nnamespace Start { type A = { a: 1 }; count += 1 }',
])('a namespace that does something is unsupported: %s', async (top) => {
  expect(await run(answer("'ok'"), top)).toMatchObject({
    parity: 'needs-server',
    error: { kind: 'unsupported', at: { file: 'a.ts', text: expect.stringMatching(/namespace|module/) } },
  })
})

// Here nothing of a namespace is left at run time, or the word is merely a variable, a property, a
// comment or template text. Braces in strings and comments must not shift where a block ends.
test.each([
  'export namespace Api { export type A = { class: 1 }; interface B { const: A; function(): void } }',
  'declare namespace Api { const word: string; namespace Deep { function f(): void } }',
  'declare global { namespace Api { var word: string } }\nfunction f() { const a = 1 }',
  'namespace Api { type A = { a: "}" }; import B = Other.B; export declare const c: B; /* } */ }\nclass global {}',
  'const namespace = { a: 1 }, word = namespace as { a: number }, same = namespace satisfies { a: number }',
  'const namespace = 1, word = { module: namespace }; // namespace Api { const a = 1 }\n`namespace Api { const a }`',
])('a block of types runs: %s', async (top) => {
  expect(await run(answer("'ok'"), top)).toMatchObject({
    parity: 'checked-locally',
    response: { body: 'ok' },
  })
})
