/*
 * Runs the library from import to search over fake files, documents and models. Each test gets its
 * library from `restart`, which loads the modules afresh, so whatever a second library knows must
 * have come through the kept files. Two libraries that are alive at once play two browser tabs.
 * The fakes can fail, hold a write or answer with a chosen vector, which brings a test to the
 * moments between two writes. Changes that return no promise are waited for with `kept` before the
 * next start.
 */
import { EMBEDDING_MODEL } from '../models/builtInModels'
import { serialQueue } from '../platform/serialQueue'
import { fakeFiles } from '../testing/fakeFiles'
import { fakeModels } from '../testing/fakeModels'
import { fakeDocuments } from '../testing/fakeStores'

const LIST = 'knowledge/library.json'

/** Starts the app again, over the same files. */
function restart() {
  // The store keeps its list, passages and running jobs in module variables. Without the reset,
  // `require` would return the same modules with all of that still in memory.
  jest.resetModules()
  const library = {
    ...(require('./knowledgeStore') as typeof import('./knowledgeStore')),
    ...(require('./adding') as typeof import('./adding')),
    ...(require('./embedding') as typeof import('./embedding')),
    ...(require('./search') as typeof import('./search')),
  }
  // Has to be required after the reset too, so that it signs in to the same session modules that
  // this library listens to.
  const { signInAs } = require('../testing/fakePerson') as typeof import('../testing/fakePerson')
  const state = library.useKnowledge.getState
  return {
    ...library,
    state,
    /** Waits for the writes so far. */
    kept: () => library.changeList((list) => list),
    signIn: (email: string) => signInAs({ email }),
    titles: () => state().docs.map(({ title }) => title),
    found: async (query: string) => (await library.searchKnowledge(query)).map(({ text }) => text),
    // Every passage is a section of its own, so the number in `page34` is also the position of its
    // vector.
    addBook: (passages: number) =>
      library.addSections(
        'Book',
        'txt',
        1,
        Array.from({ length: passages }, (_, n) => ({ title: '', text: `page${n}` })),
      ),
  }
}

/**
 * A number as content makes a file of that many zero bytes.
 */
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
// Runs after failed tests too, so neither fake timers nor a spied `write` reach the next one.
afterEach(() => {
  jest.useRealTimers()
  jest.restoreAllMocks()
})

// The extension decides before the MIME type: `tea.v2.markdown` is split at its headings although
// it comes as text/plain. Only the last extension is taken off the title.
test('what is added is found, also after a restart, until it is removed', async () => {
  let library = restart()
  const note = await library.addNote(' The gate code is 4711 ')
  expect(await library.found('gate')).toEqual(['The gate code is 4711'])
  const guide = await library.addPickedFile(
    picked('tea.v2.markdown', '# One\nWarm pots\n# Two\nBoil water', 'text/plain'),
  )
  expect(await library.found('water')).toEqual(['Boil water'])
  library.setUseKnowledge(false)
  // `setUseKnowledge` returns nothing to wait for, and the restart must find its change in the
  // file.
  await library.kept()

  library = restart()
  expect(await library.passage(guide, 1)).toEqual({
    title: 'tea.v2',
    label: 'Two · 47%',
    text: 'Boil water',
    before: 'Warm pots',
    after: '',
  })
  // Passages count from zero, so the guide's two are 0 and 1, and 2 is past the end.
  expect(await library.passage(guide, 2)).toBeNull()
  expect(library.state().useKnowledge).toBe(false)
  expect(await library.found('gate')).toHaveLength(1)
  await library.removeDoc(note)
  expect(await library.found('gate')).toEqual([])
  expect([...fakeDocuments.kept.keys()].sort()).toEqual([`knowledge/${guide}.json`, LIST])
})

// Each text is 719 characters, so 300 of them fill several parsing steps of 65,536. They imitate
// the mark at which the JSON is cut, `,{"ord":`, but their quotes are escaped in the file and no
// cut may fall inside a text.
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

// The size is one byte over 30 MiB (31,457,280). The two-byte text has 10 zero characters among
// 21, far over the limit of max(2, 21 / 50) = 2, and so is refused as noise.
test.each([
  ['a.PDF', 'x', 'pdf'],
  ['archive', 'x', 'unsupported'],
  ['a.txt', ' \n ', 'empty'],
  ['a.txt', 31457281, 'tooBig'],
  ['a.epub', 'not a book', 'unreadable'],
  ['two-byte characters.txt', [...'Привет, мир'].join('\0'), 'unreadable'],
  ['full.txt', 'words', 'storage'],
])('the import of %s (%#) is refused and leaves nothing', async (name, content, problem) => {
  const library = restart()
  if (problem === 'storage') fakeDocuments.failing.add('write')
  await expect(library.addPickedFile(picked(name, content))).rejects.toMatchObject({ problem })
  // The caller gets the problem through the rejection. The state's own `problem` is for work that
  // nobody waits for, so it stays null.
  expect(library.state()).toMatchObject({ docs: [], job: null, problem: null })
  expect(fakeDocuments.kept.size).toBe(0)
})

test('on a full phone a new book is refused whole, and a removed one does not come back empty', async () => {
  const library = restart()
  const old = await library.addNote('old')
  let room = 2
  // Taken before the spy is set: calling `fakeDocuments.write` inside the spy would call the spy
  // itself.
  const { write } = fakeDocuments
  jest.spyOn(fakeDocuments, 'write').mockImplementation(async (name, text) => {
    if (name === LIST && fakeDocuments.kept.size > room) throw new Error('the disk is full')
    return write(name, text)
  })
  // The old passages and the list are two files. The new passages make three, so writing the list
  // fails and the new file has to go again.
  await expect(library.addNote('new')).rejects.toMatchObject({ problem: 'storage' })
  expect(library.titles()).toEqual(['old'])
  expect(fakeDocuments.kept.size).toBe(2)

  // With room for one file, the first attempt to shorten the list fails. It succeeds only after
  // the passages are deleted, which is why `removeDoc` writes the list twice.
  room = 1
  await library.removeDoc(old)
  const again = restart()
  await again.loadKnowledge()
  expect(again.titles()).toEqual([])
})

test('a folder that cannot be listed takes nothing out of the library', async () => {
  await restart().addNote('old')
  const library = restart()
  // Required after `restart`, this is the module the library itself uses, and it hands out one
  // shared folder, so the spy is seen there.
  const { knowledgeFiles } = require('./files') as typeof import('./files')
  jest.spyOn(knowledgeFiles(), 'names').mockResolvedValue([])
  await library.loadKnowledge()
  await library.kept()
  expect(library.titles()).toContain('old')
})

test('a list that could not be read is never written over, and joins the library once it can be', async () => {
  await restart().addNote('old')
  fakeDocuments.failing.add('read')
  const library = restart()
  await library.loadKnowledge()
  // Loading ends even when reading fails, so that the screen does not wait forever; the problem
  // tells this apart from an empty library.
  expect(library.state()).toMatchObject({ loaded: true, problem: 'storage' })
  await expect(library.addNote('refused')).rejects.toMatchObject({ problem: 'storage' })
  fakeDocuments.failing.clear()
  // This change reads the list first, now with success, and puts the new note before the old one.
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
  // The unreadable content is kept under another name before a new list takes its place.
  expect(fakeDocuments.kept.get(`${LIST}.damaged-1`)).toBe('{"docs":[{"id"')

  fakeDocuments.kept.set(`knowledge/${damaged}.json`, '[{"ord":0,"te')
  installEmbedding()
  const again = restart()
  expect(await again.found('tea')).toEqual(['black tea'])
  await again.embedPending()
  // New documents come first, so the damaged one is second. Its passages read as an empty list,
  // and its count follows.
  expect(again.state().docs).toMatchObject([{ vectors: 1 }, { chunks: 0 }])
})

test('what two tabs add is kept together', async () => {
  const tabs = [restart(), restart()]
  // Both tabs load before either adds, so each starts from a list without the other's note.
  for (const tab of tabs) await tab.loadKnowledge()
  const [first, second] = await Promise.all(tabs.map((tab, n) => tab.addNote(`from tab ${n}`)))
  await tabs[0]!.removeDoc(first!)
  const library = restart()
  await library.loadKnowledge()
  expect(library.state().docs.map(({ id }) => id)).toEqual([second])
})

test('what two tabs change at the same moment is kept together', async () => {
  const note = await restart().addNote('old')
  const enqueue = serialQueue()
  // The store looks for `alone` once, while its module loads. It must therefore be there before
  // the two restarts and may go right after them. Both tabs get the same queue, as they would
  // share one lock.
  Object.assign(fakeDocuments, { alone: (_key: string, work: () => Promise<unknown>) => enqueue(work) })
  const tabs = [restart(), restart()]
  Object.assign(fakeDocuments, { alone: undefined })
  for (const tab of tabs) await tab.loadKnowledge()

  const release = fakeDocuments.hold('write')
  const changes = [tabs[0]!.changeDoc(note, { title: 'new' }), tabs[1]!.changeDoc(note, { bytes: 7 })]
  // Gives both changes time to start while the write is held. If the second worked from the list
  // as it was before the first, the new title would be lost.
  await new Promise((resolve) => setTimeout(resolve, 20))
  release()
  await Promise.all(changes)
  expect(JSON.parse(fakeDocuments.kept.get(LIST)!).docs).toMatchObject([{ title: 'new', bytes: 7 }])
})

test('the library goes into the requests of another person only once they turn that on', async () => {
  let library = restart()
  library.signIn('anna@example.com')
  await library.addNote('The gate code is 4711')
  expect(library.state().useKnowledge).toBe(true)
  library.signIn('boris@example.com')
  expect(library.state().useKnowledge).toBe(false)

  library = restart()
  await library.loadKnowledge()
  library.signIn('boris@example.com')
  expect(library.state().useKnowledge).toBe(false)
  library.signIn('anna@example.com')
  expect(library.state().useKnowledge).toBe(true)
  library.signIn('boris@example.com')
  // Another person's addition does not turn the library on for them, and it ends Anna's use as
  // well: from here on it is off for both until one of them turns it on.
  await library.addNote('added by Boris')
  expect(library.state().useKnowledge).toBe(false)
  library.signIn('anna@example.com')
  expect(library.state().useKnowledge).toBe(false)
  library.setUseKnowledge(true)
  await library.addNote('added by Anna')
  expect(library.state().useKnowledge).toBe(true)
  library.signIn('boris@example.com')
  library.setUseKnowledge(true)
  expect(library.state().useKnowledge).toBe(true)
  library.signIn('anna@example.com')
  expect(library.state().useKnowledge).toBe(false)
})

test('a book whose import ends after its person has left stays out of the chat of the next', async () => {
  const library = restart()
  library.signIn('anna@example.com')
  // Holds the import at its write, so that the person changes between its start and its end.
  const release = fakeDocuments.hold('write')
  const adding = library.addPickedFile(picked('diary.txt', 'Dear diary'))
  library.signIn('boris@example.com')
  release()
  await adding
  expect(library.state()).toMatchObject({ docs: [{ title: 'diary' }], useKnowledge: false })
})

test('a library that names nobody belongs to the first person who is seen with it', async () => {
  await restart().addNote('from before')
  for (const [email, isTheirs] of [
    ['anna@example.com', true],
    ['boris@example.com', false],
  ] as const) {
    const library = restart()
    library.signIn(email)
    await library.loadKnowledge()
    // The first person is noted in a change that loading does not wait for. The next round must
    // find it in the file, or Boris would be taken for the first.
    await library.kept()
    expect(library.state().useKnowledge).toBe(isTheirs)
  }
})

// Passages 0 to 33 are good, so 34 vectors of two numbers are kept when `page34` fails.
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

  // What a write leaves that ended with the app.
  const [[file, vectors]] = [...fakeFiles] as [[string, Uint8Array]]
  // A vector takes 8 bytes, so the file now has 34 × 8 + 5 = 277. The five odd bytes make no whole
  // vector, and work resumes at passage 34.
  fakeFiles.set(file, Uint8Array.of(...vectors, 1, 2, 3, 4, 5))
  const embed = jest.fn(async (_text: string) => [0, 1])
  fakeModels.embed = embed
  library = restart()
  await library.loadKnowledge()
  await library.embedPending()
  // No word matches, so meaning alone decides. The query [0, 1] is at a right angle to the first
  // 34 vectors, [1, 0], and equal to the last two.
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

test('vectors that were made in another way are made again', async () => {
  installEmbedding()
  let library = restart()
  await library.addBook(2)
  await library.embedPending()
  const list = JSON.parse(fakeDocuments.kept.get(LIST)!)
  // Without its version the document reads as having no vectors, though the file is still there.
  delete list.docs[0].embedding
  fakeDocuments.kept.set(LIST, JSON.stringify(list))

  fakeModels.embed = async () => [0, 0, 1]
  library = restart()
  await library.loadKnowledge()
  await library.embedPending()
  const [doc] = library.state().docs
  expect(doc).toMatchObject({ vectors: 2, dim: 3 })
  expect(await library.vectorsOf(doc!)).toEqual(Array(2).fill(Float32Array.of(0, 0, 1)))
})

test('a document removed while it is embedded leaves no file, and the next is embedded', async () => {
  const before = restart()
  const note = await before.addNote('older')
  const book = await before.addBook(32)
  installEmbedding()
  const library = restart()
  fakeModels.embed = async (text) => {
    // `page31` is the last of the book's 32 passages, so the book goes while its embedding is
    // still under way.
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
  // Only now, after the note is embedded, does time stand still. The query's vector never comes,
  // so the search can end only through its own time limit.
  jest.useFakeTimers()
  const finding = library.found('tea')
  await jest.advanceTimersByTimeAsync(4000)
  expect(await finding).toEqual(['green tea'])
})
