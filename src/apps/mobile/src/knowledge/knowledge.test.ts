import { EMBEDDING_MODEL } from '../models/builtInModels'
import { fakeFiles } from '../testing/fakeFiles'
import { fakeModels } from '../testing/fakeModels'
import { fakeDocuments } from '../testing/fakeStores'

const LIST = 'knowledge/library.json'

/** Starts the app again, over the same files. */
function restart() {
  jest.resetModules()
  const library = {
    ...(require('./knowledgeStore') as typeof import('./knowledgeStore')),
    ...(require('./adding') as typeof import('./adding')),
    ...(require('./embedding') as typeof import('./embedding')),
    ...(require('./search') as typeof import('./search')),
  }
  const state = library.useKnowledge.getState
  return {
    ...library,
    state,
    titles: () => state().docs.map(({ title }) => title),
    found: async (query: string) => (await library.searchKnowledge(query)).map(({ text }) => text),
    addBook: (passages: number) =>
      library.addSections(
        'Book',
        'txt',
        1,
        Array.from({ length: passages }, (_, n) => ({ title: '', text: `page${n}` })),
      ),
  }
}

function picked(name: string, content: string | number, mimeType?: string) {
  fakeFiles.set(
    name,
    typeof content === 'string' ? new TextEncoder().encode(content) : new Uint8Array(content),
  )
  return { name, uri: name, mimeType }
}

function installEmbedding(): void {
  const [{ name, minBytes }] = EMBEDDING_MODEL.files
  fakeModels.files.set(name, { size: minBytes })
}

// The first start compiles the modules, which on a busy computer takes longer than a test may.
beforeAll(() => void restart(), 60_000)
afterEach(() => jest.useRealTimers())

test('what is added is found, also after a restart, until it is removed', async () => {
  let library = restart()
  const note = await library.addNote(' The gate code is 4711 ')
  expect(await library.found('gate')).toEqual(['The gate code is 4711'])
  const guide = await library.addPickedFile(
    picked('tea.v2.markdown', '# One\nWarm pots\n# Two\nBoil water', 'text/plain'),
  )
  expect(await library.found('water')).toEqual(['Boil water'])
  library.setUseKnowledge(false)
  await library.saveList()

  library = restart()
  expect(await library.passage(guide, 1)).toEqual({
    title: 'tea.v2',
    label: 'Two · 47%',
    text: 'Boil water',
    before: 'Warm pots',
    after: '',
  })
  expect(await library.passage(guide, 2)).toBeNull()
  expect(library.state().useKnowledge).toBe(false)
  expect(await library.found('gate')).toHaveLength(1)
  await library.removeDoc(note)
  expect(await library.found('gate')).toEqual([])
  expect([...fakeDocuments.kept.keys()].sort()).toEqual([`knowledge/${guide}.json`, LIST])
})

test('a long book comes back whole from its file', async () => {
  const sections = Array.from({ length: 300 }, (_, n) => ({
    title: `${n}`,
    text: '},{"ord":1 '.repeat(60).trim(),
  }))
  const id = await restart().addSections('', 'txt', 1, sections)
  expect((await restart().chunksOf(id)).map(({ section, text }) => ({ title: section, text }))).toEqual(
    sections,
  )
})

test.each([
  ['a.PDF', 'x', 'pdf'],
  ['archive', 'x', 'unsupported'],
  ['a.txt', ' \n ', 'empty'],
  ['a.txt', 31457281, 'tooBig'],
  ['a.epub', 'not a book', 'unreadable'],
  ['full.txt', 'words', 'storage'],
])('the import of %s (%#) is refused and leaves nothing', async (name, content, problem) => {
  const library = restart()
  if (problem === 'storage') fakeDocuments.failing.add('write')
  await expect(library.addPickedFile(picked(name, content))).rejects.toMatchObject({ problem })
  expect(library.state()).toMatchObject({ docs: [], job: null, problem: null })
  expect(fakeDocuments.kept.size).toBe(0)
})

test('a list that could not be read is never written over, and joins the library once it can be', async () => {
  await restart().addNote('old')
  fakeDocuments.failing.add('read')
  const library = restart()
  await library.loadKnowledge()
  expect(library.state()).toMatchObject({ loaded: true, problem: 'storage' })
  await expect(library.addNote('refused')).rejects.toMatchObject({ problem: 'storage' })
  fakeDocuments.failing.clear()
  await library.addNote('new')

  const again = restart()
  await again.loadKnowledge()
  expect(again.titles()).toEqual(['new', 'old'])
})

test('a damaged list is set aside, and a damaged document hides no other', async () => {
  fakeDocuments.kept.set(LIST, '{"docs":[{"id"')
  const library = restart()
  const damaged = await library.addNote('green tea')
  await library.addNote('black tea')
  expect(fakeDocuments.kept.get(`${LIST}.damaged-1`)).toBe('{"docs":[{"id"')

  fakeDocuments.kept.set(`knowledge/${damaged}.json`, '[{"ord":0,"te')
  installEmbedding()
  const again = restart()
  expect(await again.found('tea')).toEqual(['black tea'])
  await again.embedPending()
  expect(again.state().docs).toMatchObject([{ vectors: 1 }, { chunks: 0 }])
})

test.each([
  ['an empty vector', []],
  ['a vector of another length', [1, 2, 3]],
])('embedding stops at %s, and resumes from what it saved', async (_, bad) => {
  installEmbedding()
  fakeModels.embed = async (text) => (text.endsWith('page34') ? bad : [1, 0])
  let library = restart()
  await library.addBook(36)
  await library.embedPending()
  expect(library.state()).toMatchObject({
    problem: 'embedFailed',
    job: null,
    docs: [{ vectors: 34, dim: 2 }],
  })

  const embed = jest.fn(async (_text: string) => [0, 1])
  fakeModels.embed = embed
  library = restart()
  await library.loadKnowledge()
  await library.embedPending()
  expect(await library.found('no such words')).toEqual(['page34', 'page35'])
  expect(embed.mock.calls.flat()).toEqual([
    'search_document: page34',
    'search_document: page35',
    'search_query: no such words',
  ])

  await library.uninstallEmbeddingModel()
  expect(library.state().docs).toMatchObject([{ vectors: 0, dim: 0 }])
  expect([fakeFiles.size, fakeModels.files.size]).toEqual([0, 0])
})

test('a document removed while it is embedded leaves no file, and the next is embedded', async () => {
  const before = restart()
  const note = await before.addNote('older')
  const book = await before.addBook(32)
  installEmbedding()
  const library = restart()
  fakeModels.embed = async (text) => {
    if (text.endsWith('page31')) await library.removeDoc(book)
    return [1, 0]
  }
  await library.loadKnowledge()
  await library.embedPending()
  expect([...fakeFiles.keys()]).toEqual([`documents/knowledge/${note}.vec`])
  expect(library.state()).toMatchObject({ problem: null, job: null })
})

test('words alone decide when the vector of the query takes more than four seconds', async () => {
  installEmbedding()
  const library = restart()
  await library.addNote('green tea')
  await library.embedPending()
  fakeModels.embed = () => new Promise(() => {})
  jest.useFakeTimers()
  const finding = library.found('tea')
  await jest.advanceTimersByTimeAsync(4000)
  expect(await finding).toEqual(['green tea'])
})
