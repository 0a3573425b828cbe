/*
 * Checks how registry, older and store models become one list, along with the limits for memory
 * and space and the reading of the task skill's answers. Most cases run the real bundled registry
 * through the catalogue, so changing its entries can change the expected values here.
 */
import { BUNDLED_REGISTRY } from './bundledRegistry'
import { modelsFor, withStoreModels } from './catalogue'
import { fitForMemory, sizedFor, spaceVerdict } from './modelSpec'
import { parseStoreModels, specFromStore } from './storeModels'
import { parseTaskAnswer } from './taskSkill'

/**
 * Deliberately untidy: the address has an escaped space and a query, and the digest is in
 * capitals. The merged model must show `tea 1.gguf` and small letters.
 */
const item = {
  id: 'tea',
  name: 'Tea (q4_0)',
  url: 'https://m.example/tea%201.gguf?x',
  size: 5e8,
  sha256: 'A'.repeat(64),
}
const storeSpecs = (...models: unknown[]) => parseStoreModels({ models }).map(specFromStore)

test('the catalogue is fitted to the phone, and an adapter goes only with the build that it was trained on', () => {
  const models = modelsFor(BUNDLED_REGISTRY, 8589934592)
  expect(models.filter((model) => model.recommended)).toMatchObject([
    {
      label: 'Qwen 3.5 2B · Q4_K_M',
      quant: 'Q4_K_M',
      fit: { text: 'fits (1.3 of 8.6 GB)' },
      adapters: [{ id: 'boko-tasks' }],
    },
  ])
  // The last model comes in two files, and its bytes are their sum: 3.7e9 + 0.4e9.
  expect(models.at(-1)).toMatchObject({ source: 'legacy', quant: 'Q4', bytes: 4.1e9, fit: { fits: false } })

  // Every digest changes but the adapter still names the old one, so it no longer matches its
  // base.
  const rebuilt = BUNDLED_REGISTRY.entries.map((entry) => ({ ...entry, sha256: 'f'.repeat(64) }))
  expect(modelsFor({ ...BUNDLED_REGISTRY, entries: rebuilt }, null)[1]).not.toHaveProperty('adapters')
})

test('sizes, memory and space are judged at their edges', () => {
  expect(sizedFor(999_999_999).size).toBe('~1000 MB')
  // The larger context still holds at exactly 2 GB and ends one byte above.
  expect([sizedFor(2e9).nCtx, sizedFor(2e9 + 1).nCtx]).toEqual([4096, 2048])
  expect(fitForMemory(1e9, 4e9).fits).toBe(true)
  // At most 0.02 GB is lacking, yet the text says 0.1 and not 0.0.
  expect(fitForMemory(1e9, 3.98e9).text).toBe('needs 0.1 GB more')
  expect(spaceVerdict(1e9, 1.3e9).ok).toBe(true)
  expect(spaceVerdict(1e9, 1e9)).toEqual({ ok: false, text: 'needs 0.3 GB more free space' })
  expect(spaceVerdict(1e9, null)).toEqual({ ok: null, text: '' })
})

// Each change spoils one property of an item that is otherwise accepted.
test.each([
  { targets: ['desktop'] },
  { format: 'onnx' },
  { kind: 'surface' },
  { url: 'http://m.example/tea.gguf' },
  { sha256: 'a'.repeat(63) },
  { file: 'tea.bin' },
  { url: 'https://m.example/..%2Ftea.gguf' },
  { url: 'https://m.example/100%.gguf' },
  { size: -1 },
])('a store model with %j is skipped', (change) => {
  expect(storeSpecs({ ...item, ...change })).toEqual([])
})

test("the store's models come first, and one with a known file stays the registry's", () => {
  const known = { ...item, id: 'two', file: 'Qwen3.5-2B-Q4_K_M.gguf', license: 'MIT' }
  // Four offers but two file names: `Again` repeats the tea file and `twin` the registry's, and
  // the first of each name wins. Only tea is new, hence one model more.
  const offered = storeSpecs(
    known,
    { ...item, quant: 'q4_0', ctx: 1024 },
    { ...item, name: 'Again' },
    { ...known, id: 'twin' },
  )
  const models = modelsFor(BUNDLED_REGISTRY, null)
  const merged = withStoreModels(models, offered, null)
  expect(merged).toHaveLength(models.length + 1)
  expect(merged[0]).toEqual({ ...models[1], source: 'store', license: 'MIT' })
  expect(merged[1]).toMatchObject({
    id: 'store:tea',
    label: 'Tea · Q4_0',
    nCtx: 1024,
    files: [{ name: 'tea 1.gguf', sha256: 'a'.repeat(64) }],
  })
})

// Braces inside the thinking part must not be taken for the answer. Blank or non-text items are
// dropped, and the fourth tag is cut off.
test.each([
  [
    '<think>{a}\n</think>Here: {"title":" Call ","checklist":[" a ",""," ",1],"tags":["a"," ","b","c","d"]} done',
    { title: 'Call', body: '', checklist: ['a'], tags: ['a', 'b', 'c'] },
  ],
  ['{"none": true}', 'none'],
  ['{"none": "true"}', null],
  ['{"title":"a"}{"title":"b"}', null],
  ['{"title":"  "}', null],
  ['} {', null],
])("the task skill's answer %s is read", (output, answer) => {
  expect(parseTaskAnswer(output)).toEqual(answer)
})
