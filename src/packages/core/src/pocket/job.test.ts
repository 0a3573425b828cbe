import { computerJob, jobFor, POCKET_HOST, type PocketRequestForm } from './job'
import { EMPTY_TREE, makePatch } from './project/patch'
import { readRunResult, resultLabels } from './result'

const FILES = {
  'wrangler.toml': 'kv_namespaces = [{ binding = "N" }]\n[vars]\nA = "1"\nB = "2"',
  'src/a.ts': 'a\n',
}
const job = (form: Partial<PocketRequestForm>) =>
  jobFor(FILES, 'src/a.ts', { method: 'GET', path: '/', body: '', headers: '', vars: '', ...form })

test.each([
  [
    { method: 'head', body: 'x', path: 'a?b= c' },
    { method: 'HEAD', url: `${POCKET_HOST}/a?b= c`, headers: {} },
  ],
  [
    { method: 'delete', body: ' x' },
    { method: 'DELETE', headers: { 'content-type': 'application/json' }, body: ' x' },
  ],
  [
    { method: 'PUT', body: 'x', headers: 'Content-TYPE: a:b \n:no\nnone\nX: 1\nX: 2' },
    { method: 'PUT', headers: { 'Content-TYPE': 'a:b', X: '2' }, body: 'x' },
  ],
])('the form %j becomes its request', (form, request) => {
  expect(job(form).request).toEqual({ url: `${POCKET_HOST}/`, ...request })
})

test("typed vars win over the config's", () => {
  const { vars, bindings } = job({ vars: 'B = x=y\n=no' })
  expect({ vars, bindings }).toEqual({ vars: { A: '1', B: 'x=y' }, bindings: { kv: ['N'] } })
})

test('a computer gets every file of a project without a repository, and nothing of an unedited clone', () => {
  const project = { files: FILES, original: FILES }
  const fresh = computerJob(job({}), { ...project, baseSha: EMPTY_TREE })
  expect(fresh.patch.match(/new file mode/g)).toHaveLength(2)
  expect(fresh).not.toHaveProperty('repo')
  expect(computerJob(job({}), { ...project, baseSha: 'abc', repo: 'r' })).toMatchObject({
    baseSha: 'abc',
    patch: '',
    repo: 'r',
  })
})

test('a patch is exact in order, ranges and line ends', () => {
  expect(makePatch({ b: 'x', c: '' }, { b: 'x\n', c: '1\n2\n', Z: '' }).split('\n')).toEqual([
    ...['diff --git a/Z b/Z', 'new file mode 100644'],
    ...[
      'diff --git a/b b/b',
      '--- a/b',
      '+++ b/b',
      '@@ -1 +1 @@',
      '-x',
      '\\ No newline at end of file',
      '+x',
    ],
    ...['diff --git a/c b/c', '--- a/c', '+++ b/c', '@@ -0,0 +1,2 @@', '+1', '+2', ''],
  ])
})

const real = { placement: 'computer', parity: 'real-runtime', machine: 'Studio' }
test.each([
  [{ placement: 'local', parity: 'checked-locally' }, 'Ran locally on this device|Checked locally|pos'],
  [{ placement: 'edge' }, 'Ran in the cloud|Needs a server check|warn'],
  [
    { placement: 'computer', error: { kind: 'unsupported' } },
    'Not run on your computer|Refused, nothing ran|warn',
  ],
  [{ ...real, typecheck: { ok: true } }, 'Ran on Studio|Real runtime, types checked|pos'],
  [{ ...real, typecheck: { ok: true, skipped: 'x' } }, 'Ran on Studio|Real runtime, types not checked|warn'],
  [{ ...real, typecheck: { errors: ['a'] } }, 'Ran on Studio|Real runtime, 1 type error|warn'],
  [{ ...real, typecheck: { ok: false } }, 'Ran on Studio|Real runtime, 0 type errors|warn'],
])('%j is labelled %s', (result, labels) => {
  expect(Object.values(resultLabels(readRunResult(result))).join('|')).toBe(labels)
})
