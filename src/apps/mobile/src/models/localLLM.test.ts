/*
 * Runs the whole local model store against fake files, a fake model and a fake service. `start`
 * loads the module afresh, as a new launch of the app would, while the fake phone keeps its files
 * between launches. `holdAnswer` and `holdDownload` stop the work halfway, so that a test can
 * interrupt it and then let it end.
 */
import { createHash } from 'node:crypto'
import { fakeModels } from '../testing/fakeModels'
import { fakeService } from '../testing/fakeService'
import { localModel } from './catalogue'

const DEFAULT = 'qwen-3b-q4'
const SMALL = 'qwen-0.5b-q4'
/**
 * Waits for a timer, by which time promise callbacks that were already queued have run.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))

/** Starts the app on a phone that holds these models with their adapters. */
async function start(...ids: string[]) {
  // An id that the catalogue lacks would put the default model's files here. Each file gets just
  // its smallest accepted size.
  for (const { files, adapters = [] } of ids.map(localModel)) {
    for (const { name, minBytes } of [...files, ...adapters.map(({ file }) => file)])
      fakeModels.files.set(name, { size: minBytes })
  }
  // The phase, the selection and the catalogue live in module variables, so only a fresh load
  // forgets them. The files must be in place before it, because loading the module starts the
  // scan.
  jest.resetModules()
  const llm: typeof import('./localLLM') = require('./localLLM')
  await settle()
  return {
    ...llm,
    state: llm.localLLMStore.getState,
    // Read at each call, so a test may change the fake answer after the start.
    ask: (spare = false) => llm.localCompletion([], () => {}, undefined, { spare }),
  }
}

/**
 * The promise runs its callback at once, so `give` is already the real resolver when it is
 * returned.
 */
function holdAnswer() {
  let give = (_: string) => {}
  const answer = new Promise<string>((resolve) => (give = resolve))
  fakeModels.answer = () => answer
  return give
}

function holdDownload() {
  let end = (_: { size: number }) => {}
  const file = new Promise<{ size: number }>((resolve) => (end = resolve))
  fakeModels.serve = () => file
  return end
}

// A failed answer clears the run but leaves the note on the files alone, so the phase returns to
// ready and not to error.
test('a model on the phone is ready at the start; while not active it answers only as the spare', async () => {
  const llm = await start(DEFAULT)
  expect(llm.state()).toMatchObject({ phase: 'ready', progress: 1, installed: [DEFAULT] })
  llm.setLocalLLMActive(false)
  await expect(llm.ask()).rejects.toThrow('Local model is not ready.')
  fakeModels.answer = () => Promise.reject(new Error('out of memory'))
  await expect(llm.ask(true)).rejects.toThrow('out of memory')
  expect(llm.state().phase).toBe('ready')
})

type Llm = Awaited<ReturnType<typeof start>>

// The last column is the phase expected once the answer has ended and the interruption is through.
test.each([
  ['a scan', (llm: Llm) => llm.refreshLocalModels(), 'ready'],
  ['choosing another model', (llm: Llm) => llm.selectLocalModel(SMALL), 'ready'],
  ['choosing a missing model', (llm: Llm) => llm.selectLocalModel('qwen-7b-q4'), 'not_downloaded'],
  ['its removal', (llm: Llm) => llm.removeLocalModelById(DEFAULT), 'not_downloaded'],
])(
  '%s in the middle of an answer neither disturbs it nor lets a second begin',
  async (_, interrupt, phase) => {
    const llm = await start(DEFAULT, SMALL)
    const give = holdAnswer()
    const answer = llm.ask()
    await settle()
    const interruption = interrupt(llm)
    await settle()
    // A run outranks everything else in the phase except an unsupported phone, whatever the
    // interruption has noted by now.
    expect(llm.state().phase).toBe('generating')
    await expect(llm.ask()).rejects.toThrow('Local model is not ready.')
    // The interruption has not reached the model yet: its latest call is still the completion.
    expect(fakeModels.calls.at(-1)).toBe('complete')

    // Subscribed only now, to catch the phases from the end of the answer onwards.
    const phases: string[] = []
    llm.localLLMStore.subscribe((now) => phases.push(now.phase))
    give('whole')
    expect(await answer).toBe('whole')
    await interruption
    expect(llm.state().phase).toBe(phase)
    // A missing or removed model must not flash as ready in between. During a removal the phase is
    // `checking` until the files are gone.
    expect(phases.includes('ready')).toBe(phase === 'ready')
  },
)

test('one download runs at a time, outlasts scans and removals, and makes the model active', async () => {
  const llm = await start()
  llm.setLocalLLMActive(false)
  const end = holdDownload()
  const installing = llm.installLocalModel(SMALL)
  await settle()
  // None of these waits for the download: the second install is refused, the scan updates only the
  // installed list, and the removal skips a model that is being downloaded.
  await Promise.all([
    llm.installLocalModel(DEFAULT),
    llm.refreshLocalModels(),
    llm.removeLocalModelById(SMALL),
  ])
  expect(llm.state()).toMatchObject({
    phase: 'downloading',
    modelId: SMALL,
    downloading: SMALL,
    installed: [],
  })
  // Above the 380,000,000 bytes that this model needs to count as whole.
  end({ size: 4e8 })
  await installing
  // Active again although it was switched off above: a finished download turns it on.
  expect(llm.state()).toMatchObject({ phase: 'ready', active: true, downloading: null, installed: [SMALL] })
})

test('the end of a download does not call another model ready that was chosen meanwhile', async () => {
  const llm = await start()
  const end = holdDownload()
  const installing = llm.installLocalModel(SMALL)
  await settle()
  await llm.selectLocalModel(DEFAULT)
  end({ size: 4e8 })
  await installing
  // Progress falls to 0 because, with no download running, it tells only whether the selected
  // model is on the phone.
  expect(llm.state()).toMatchObject({ phase: 'not_downloaded', progress: 0, installed: [SMALL] })
})

test('the task skill runs with its adapter; without one the base model still answers', async () => {
  const llm = await start('qwen3.5-2b')
  await llm.selectLocalModel('qwen3.5-2b')
  await settle()
  // Echoes the user's message, which follows the system prompt, so the title shows that the text
  // was trimmed.
  fakeModels.answer = async ({ messages }) => JSON.stringify({ title: `<${messages[1]?.content}>` })
  expect(await llm.localTaskFromMessage(' Buy tea ')).toMatchObject({ title: '<Buy tea>' })

  // Selecting the model again looks for its adapters. The missing one cannot be fetched here, and
  // that failure is swallowed: no error, just no skill.
  fakeModels.files.delete(llm.localLLMModel().adapters![0]!.file.name)
  await llm.selectLocalModel('qwen3.5-2b')
  await settle()
  expect(llm.state()).toMatchObject({ phase: 'ready', error: null, skills: [] })
  await expect(llm.localTaskFromMessage('Buy tea')).rejects.toThrow('The task skill is not on this phone.')
})

// The first file of the two-file model is whole but useless without the second, so it goes too. A
// file that belongs to no known model stays.
test('what a download left that ended with the app is deleted at the next start, and nothing else', async () => {
  const [first, second] = localModel('qwen-7b-q4').files
  fakeModels.files.set(first.name, { size: first.minBytes })
  fakeModels.files.set(`${second!.name}.part`, { size: 9 })
  fakeModels.files.set('unknown.gguf', { size: 9 })
  const llm = await start(SMALL)
  const end = holdDownload()
  const installing = llm.installLocalModel(DEFAULT)
  await settle()
  // A scan during the download must not delete the part that is being written.
  await llm.refreshLocalModels()
  end({ size: 2e9 })
  await installing
  expect([...fakeModels.files.keys()].sort()).toEqual(
    [...[SMALL, DEFAULT].map((id) => localModel(id).files[0].name), 'unknown.gguf'].sort(),
  )
})

test('a model of the store is known after a restart for as long as it is on the phone', async () => {
  const models = [{ id: 'tea', name: 'Tea', url: 'https://m.example/tea.gguf', size: 5, sha256: '' }]
  // Same id but another file name, as if the store had replaced the model.
  const newer = [{ ...models[0], url: 'https://m.example/tea-2.gguf' }]
  const bytes = Uint8Array.of(1, 2, 3, 4, 5)
  // The real digest of the served bytes, because the download is checked against it.
  for (const model of [...models, ...newer]) model.sha256 = createHash('sha256').update(bytes).digest('hex')
  fakeService.on('/api/models?target=phone', { body: { models } }, { body: { models: newer } })
  fakeModels.serve = async () => ({ size: 5, bytes })

  let llm = await start()
  await llm.refreshStoreModels('https://app.corvane.example')
  await llm.installLocalModel('store:tea')
  expect(llm.state()).toMatchObject({ phase: 'ready', error: null })

  llm = await start()
  expect(llm.state().installed).toEqual(['store:tea'])
  // The store now offers the newer file, yet the model stays ready: the spec it was downloaded
  // with takes precedence.
  await llm.refreshStoreModels('https://app.corvane.example')
  await llm.selectLocalModel('store:tea')
  expect(llm.state().phase).toBe('ready')
  await llm.removeLocalModelById('store:tea')
  expect(fakeModels.files.size).toBe(0)

  llm = await start()
  await llm.selectLocalModel('store:tea')
  // With its files gone the model is no longer remembered, so its id leads to the default.
  expect(llm.localLLMModel().id).toBe(DEFAULT)
})

test("the store's answer changes the catalogue once, and its failures never", async () => {
  const llm = await start()
  const models = [{ id: 'tea', url: 'https://m.example/tea.gguf', size: 5, sha256: 'a'.repeat(64) }]
  // Answers for four rounds in order: an error, the models, the same models again, no connection.
  fakeService.on(
    '/api/models?target=phone',
    { status: 500 },
    { body: { models } },
    { body: { models } },
    'offline',
  )
  // Put there after the start, so only the scan that follows the catalogue's change can find it.
  fakeModels.files.set('tea.gguf', { size: 5 })
  const counts = []
  for (let round = 0; round < 4; round++) {
    await llm.refreshStoreModels('https://app.corvane.example')
    counts.push(llm.state().catalog)
  }
  // Only the second round counts: the third brings the same ids and digests, which is no change.
  expect(counts).toEqual([0, 1, 1, 1])
  expect(llm.state()).toMatchObject({ fromStore: true, installed: ['store:tea'] })
})
