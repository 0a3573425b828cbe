/*
 * Runs the real document store and media folder over one map from uri to text, so that the
 * failures of a disk can be staged in memory. One switch makes moves fail, another limits how much
 * a byte write or a copy takes. The tests then look at the map itself, to see what was left
 * behind. Neither the map nor the switches are reset in between, so order matters: the second test
 * begins with the unlimited room that it then takes away.
 */
import { documentFolder } from '../files/files'
import { documents } from './documents'

jest.unmock('./documents')
jest.unmock('../files/files')

/**
 * The `mock` prefix is needed: Jest lifts the `jest.mock` calls above the imports, and lets their
 * factories use only outer variables named so.
 */
const mockFiles = new Map<string, string>()
let mockCanMove = true
/** How many bytes a single write takes. */
let mockRoom = Number.POSITIVE_INFINITY

jest.mock('expo-file-system', () => ({
  Paths: { document: 'file:///app', cache: { uri: 'file:///cache' } },
  Directory: class {
    readonly uri: string
    constructor(folder: string, name: string) {
      this.uri = `${folder}/${name}`
    }
    create() {}
  },
  File: class {
    readonly uri: string
    constructor(folder: string | { uri: string }, name?: string) {
      const place = typeof folder === 'string' ? folder : folder.uri
      this.uri = name ? `${place}/${name}` : place
    }
    /**
     * Stores the part that fits before it throws, so a caller that does not clean up leaves a cut
     * file in the map.
     */
    copy = async (target: { uri: string }) => {
      const text = mockFiles.get(this.uri) ?? ''
      mockFiles.set(target.uri, text.slice(0, mockRoom))
      if (text.length > mockRoom) throw new Error('no space left on device')
    }
    get exists() {
      return mockFiles.has(this.uri)
    }
    get size() {
      return mockFiles.get(this.uri)?.length ?? null
    }
    text = async () => mockFiles.get(this.uri)
    /**
     * Bytes beyond the room are dropped without an error, so only a look at `size` reveals it;
     * strings are stored whole whatever the room.
     */
    write = (more: string | Uint8Array, { append = false } = {}) => {
      const text =
        typeof more === 'string' ? more : Buffer.from(more.subarray(0, mockRoom)).toString('latin1')
      mockFiles.set(this.uri, (append ? (mockFiles.get(this.uri) ?? '') : '') + text)
    }
    delete = () => void mockFiles.delete(this.uri)
  },
}))
jest.mock('expo-file-system/legacy', () => ({
  // Pays no heed to `mockRoom`: a move needs no second copy.
  moveAsync: async ({ from, to }: { from: string; to: string }) => {
    const text = mockFiles.get(from)
    if (!mockCanMove || text === undefined) throw new Error(`cannot move ${from}`)
    mockFiles.delete(from)
    mockFiles.set(to, text)
  },
}))

test('a document is the last one written, or the one before when the writing broke off', async () => {
  expect(await documents.read('notes')).toBeNull()
  await Promise.all([documents.write('notes', 'one'), documents.write('notes', 'two')])
  expect(await documents.read('notes')).toBe('two')

  mockCanMove = false
  await expect(documents.write('notes', 'three')).rejects.toThrow('cannot move')
  expect(await documents.read('notes')).toBe('two')

  function* broken() {
    yield 'fo'
    throw new Error('ended')
  }
  // Runs between two appends: 'fo' is in the cache file when it vanishes, so appending 'ur' has to
  // fail instead of making 'ur' the whole document.
  function* clearedMeanwhile() {
    yield 'fo'
    for (const uri of mockFiles.keys()) if (uri.includes('cache')) mockFiles.delete(uri)
    yield 'ur'
  }
  mockCanMove = true
  for (const pieces of [broken, clearedMeanwhile]) {
    await expect(documents.writePieces?.('notes', pieces())).rejects.toThrow()
    expect(await documents.read('notes')).toBe('two')
  }
  await documents.writePieces?.('notes', ['fi', 've'])
  expect(await documents.read('notes')).toBe('five')
  expect([...mockFiles.keys()].filter((uri) => uri.includes('cache'))).toEqual([])
})

test('a file that the disk takes only in part does not replace the old one, and leaves nothing behind', async () => {
  const folder = documentFolder('media')
  await folder.writeBytes('photo', new Uint8Array([65, 66, 67]))
  mockRoom = 2
  // The disk takes 'DE', a size of 2 where 3 was due, and that difference is what raises the
  // error.
  await expect(folder.writeBytes('photo', new Uint8Array([68, 69, 70]))).rejects.toThrow('no room')
  expect([...mockFiles].filter(([uri]) => uri.includes('media'))).toEqual([
    ['file:///app/media/photo', 'ABC'],
  ])
})

test('a recording is kept on a phone without room for a second copy; a file of the app itself stays where it is', async () => {
  const folder = documentFolder('media')
  // The recording has 11 characters, so a copy would break off after 2: it can only be kept by
  // moving it.
  mockRoom = 2
  mockFiles.set('file:///cache/Audio/recording.m4a', 'ten minutes')
  const kept = await folder.keep({ uri: 'file:///cache/Audio/recording.m4a' }, 'voice.m4a')
  expect(mockFiles.get(kept)).toBe('ten minutes')

  await expect(folder.keep({ uri: kept }, 'copy.m4a')).rejects.toThrow('no space')
  expect([mockFiles.get(kept), mockFiles.has('file:///app/media/copy.m4a')]).toEqual(['ten minutes', false])
})
