/*
 * Checks the path of a captured link and of a note: links are taken from shared text, queued per
 * owner, and saved through the service, while notes are written, deleted and paged under zone
 * rules. A scripted peer stands for the service and an in-memory text for the queue's storage, so
 * the cases can compare both the results and what was sent or kept.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { captureLinks } from './links'
import { deleteNote, listNotes, pageNotes, putNote, setNotesZone } from './notes'
import { CaptureQueue } from './queue'
import { pageSavedLinks, saveLink, updateSavedLink } from './savedLinks'

const manyLinks = (count: number) => Array.from({ length: count }, (_, n) => `https://a.example/${n}`)

/**
 * The base ends in a slash, and the expected request lines show that it is not doubled before the
 * path.
 */
function serving(...answers: FakeAnswer[]) {
  const { transport, sent } = fakePeer(...answers)
  return { config: { base: 'https://hub.example/', fetchImpl: transport }, sent }
}

describe('the links of a text', () => {
  // Port 443 is not the default for http, so it stays in the address, and the two spellings of
  // that link collapse into one.
  test.each([
    ['(see https://a.example/x.)', ['https://a.example/x']],
    ['[(https://a.example/x).]！', ['https://a.example/x']],
    ['https://a.example/Tea_(drink).', ['https://a.example/Tea_(drink)']],
    [' A.example ', ['https://a.example/']],
    ['HTTP://a.example:443 and "http://A.example:443/"', ['http://a.example:443/']],
  ])('%s', (text, links) => expect(captureLinks(text)).toEqual(links))

  test.each([
    'intranet',
    'a.example:8080',
    'http://10.0.0.1',
    'http://0x7f.1',
    'http://[::1]/',
    'https://nas.local',
    'https://a.example:8443',
    'https://me@a.example',
    'https://a.example and http://db.internal',
  ])('%s is not public', (text) => expect(() => captureLinks(text)).toThrow('Only public website links'))

  // The last text is one character over the limit and is refused for its length before it is
  // searched for links.
  test.each([
    ['', 'Paste a public web link.'],
    ['just words', 'Paste a public web link.'],
    [manyLinks(21).join(' '), 'Share up to 20 links at a time.'],
    ['a'.repeat(32_001), 'Share up to 20 links at a time.'],
  ])('refusal %#', (text, message) => expect(() => captureLinks(text)).toThrow(message))
})

describe('the queue', () => {
  // The kept object exposes the stored text, so a test can start from damaged content and see
  // whether it was overwritten.
  function queueOver(text: string | null = null) {
    const kept = { text }
    const write = async (next: string) => void Object.assign(kept, { text: next })
    return { kept, queue: new CaptureQueue({ read: async () => kept.text, write }) }
  }

  test('keeps a link once for each owner, with its first excerpt, when saves overlap', async () => {
    const { queue } = queueOver()
    // The three saves start together, so a queue that read and wrote without waiting its turn
    // would lose some of them.
    await Promise.all([
      queue.enqueue('a', ['u'], 'first'),
      queue.enqueue('a', ['u'], 'second'),
      queue.enqueue('b', ['u']),
    ])
    const [mine] = await queue.list('a')
    // Owner b acknowledges an entry that belongs to a, which must leave it in place.
    await queue.acknowledge('b', mine!.id)
    expect(await queue.list('a')).toMatchObject([{ url: 'u', excerpt: 'first' }])
    expect(await queue.list('b')).toHaveLength(1)
  })

  test('takes no new link once all owners together have 100', async () => {
    const { queue } = queueOver()
    await queue.enqueue('a', manyLinks(99))
    // 99 and 2 make 101, so the whole call fails and not even x is kept. Afterwards x alone brings
    // the total to 100, and saving it again passes because it adds nothing.
    await expect(queue.enqueue('b', ['x', 'y'])).rejects.toThrow('Sync or remove pending links')
    expect(await queue.list('b')).toEqual([])
    await queue.enqueue('b', ['x'])
    await queue.enqueue('b', ['x'])
  })

  // The texts are broken JSON, a value that is not a list, a null row and a row without all its
  // fields. Failing keeps the stored text as it was.
  test.each(['{', '{}', '[null]', '[{"id":"1","owner":"a"}]'])('never writes over %s', async (text) => {
    const { queue, kept } = queueOver(text)
    await expect(queue.enqueue('a', ['u'])).rejects.toThrow()
    expect(kept.text).toBe(text)
  })
})

describe('saved links', () => {
  test('are asked for with encoded ids, and bad rows drop out', async () => {
    const { config, sent } = serving({ body: { links: [null, { id: '1', url: 'u', tags: 3 }] } })
    // The null row disappears, while a row with an id and url survives with empty defaults for
    // missing or mistyped fields.
    expect((await pageSavedLinks(null, config)).links).toMatchObject([
      { id: '1', title: '', tags: [], files: [] },
    ])
    await updateSavedLink('a/b?', [], '', config)
    expect(sent).toMatchObject([
      { line: 'GET https://hub.example/api/saved-links?', headers: { 'content-type': 'application/json' } },
      { line: 'PATCH https://hub.example/api/saved-links/a%2Fb%3F', body: { tags: [], note: '' } },
    ])
  })

  // A message from the service is preferred, and the status is the fallback. A successful answer
  // that is not JSON still fails.
  test.each([
    [{ status: 502, body: {} }, 'Saved links unavailable (502)'],
    [{ status: 403, body: { message: 'No room' } }, 'No room'],
    [{ body: '<html>' }, /JSON/],
  ])('fail for %j', (answer, message) =>
    expect(saveLink('u', serving(answer).config)).rejects.toThrow(message),
  )
})

describe('cloud notes', () => {
  // The first two failures below answer this write with another node or without a time, and
  // neither counts as a confirmation.
  const write = { baseAt: null, project: 'personal', node: 'free:1', title: '', text: 'tea' }
  const note = { project: 'personal', node: 'free:1', text: 'tea', updatedAt: 5 }
  // The zone is shared by the module, so it is reset to keep later cases free of it.
  afterEach(() => setNotesZone(null))

  test.each<[FakeAnswer, object]>([
    [{ body: { note: { ...note, node: 'other' } } }, { name: 'NotesOffline' }],
    [{ body: { note: { ...note, updatedAt: undefined } } }, { name: 'NotesOffline' }],
    ['offline', { name: 'NotesOffline', detail: 'Network request failed' }],
    [
      { status: 409, body: { deletedAt: 7 } },
      { name: 'NotesStale', current: null, deletedAt: 7 },
    ],
    [
      { status: 500, body: 'x' },
      { name: 'NotesRefused', message: 'notes request refused with 500' },
    ],
  ])('a write fails for %j', (answer, failure) =>
    expect(putNote(write, serving(answer).config)).rejects.toMatchObject(failure),
  )

  test('a write is echoed, and a blank one must be confirmed as a deletion', async () => {
    const { config } = serving(
      { body: { note } },
      { body: { note } },
      { body: { note: null, removed: true } },
    )
    expect(await putNote(write, config)).toEqual(note)
    // Blank text means deletion, so an answer that still holds a note is rejected.
    await expect(putNote({ ...write, text: '   ' }, config)).rejects.toThrow('acknowledge the deletion')
    expect(await putNote({ ...write, text: '   ' }, config)).toBeNull()
  })

  test('a work zone stays off the cloud unless it is linked', async () => {
    const { config, sent } = serving({ body: { note } })
    setNotesZone({ zone: 'work', mode: 'local' })
    // The refusal comes before any request: the list of sent requests below holds just the write
    // whose own zone overrides the default one.
    await expect(putNote(write, config)).rejects.toMatchObject({ status: 403 })
    await expect(deleteNote('p', 'n', config)).rejects.toMatchObject({ status: 403 })
    await putNote(write, { ...config, zone: { zone: 'work', mode: 'linked' }, ownerId: 'o' })
    expect(sent).toMatchObject([
      { headers: { 'x-corvane-zone-mode': 'linked', 'x-corvane-notes-owner': 'o' } },
    ])
  })

  test('an empty cursor is sent, and none is not', async () => {
    const { config, sent } = serving({ body: { notes: [] } })
    await Promise.all([pageNotes(null, config), pageNotes('', config), listNotes('a b', config)])
    // Null means no cursor, whereas an empty string is a cursor and must appear in the query.
    expect(sent.map(({ line }) => line.split('?')[1])).toEqual([
      'limit=50',
      'limit=50&cursor=',
      'project=a%20b',
    ])
  })
})
