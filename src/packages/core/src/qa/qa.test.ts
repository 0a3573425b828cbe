/*
 * Exercises the QA requests of a workspace, the listing and addressing of proof files, and the
 * quoting of the prove command, without a real machine or file system. A fake peer answers the
 * requests from a queue and records what was sent. The listing tests read from a small store,
 * built from a record that maps folder names to proof contents.
 */
import { fakePeer } from '../fakePeer'
import { listQaProofs, QA_PROOFS_DIR, qaProofBlobUrl, qaProveCommand } from './proofs'
import { qaProjectSource } from './qaProject'

/**
 * The entry of type "file" shows that the listing takes folders only.
 */
const storeOf = (proofs: Record<string, unknown>) => ({
  readTree: async () => [
    { type: 'file', name: 'z' },
    ...Object.keys(proofs).map((name) => ({ type: 'folder', name })),
  ],
  // The folder is the second last part of the path, before `proof.json`. For an undefined proof,
  // `JSON.stringify` returns undefined, so the read rejects like that of a missing file.
  readFile: async (_: string, path: string) =>
    JSON.stringify(proofs[path.split('/').at(-2)!]) ?? Promise.reject(),
})

test('the doors of a workspace', async () => {
  // The answers are used in order, so the third request gets the 500.
  const peer = fakePeer({ body: {} }, { body: {} }, { status: 500 })
  const qa = qaProjectSource('', 't', peer.transport)
  // The slash must arrive as %2F, or it would split the workspace name into two path segments.
  await qa.get('w/')
  await qa.init('w', { url: 'u' })
  await expect(qa.saveScenario('w', 'T', ['s'])).rejects.toThrow('runner returned 500')
  expect(peer.sent).toMatchObject([
    { line: 'GET /workspaces/w%2F/qa', headers: { 'content-type': 'application/json' } },
    { line: 'POST /workspaces/w/qa/init', body: { url: 'u' } },
    { line: 'POST /workspaces/w/qa/scenarios', body: { title: 'T', steps: ['s'] } },
  ])
})

test('the last folders are listed, without those that hold no proof', async () => {
  const files = storeOf({
    a: { steps: [] },
    b: { steps: [], ok: true },
    e: { steps: [1] },
    c: {},
    d: undefined,
  })
  // The limit counts folders before they are read. Of e, d, c and b, d cannot be read and c has no
  // steps, so two proofs remain; a is valid but lies beyond the four.
  expect(await listQaProofs(files, 'w', 4)).toEqual([
    { steps: [1], dir: `${QA_PROOFS_DIR}/e`, attached: [] },
    { steps: [], dir: `${QA_PROOFS_DIR}/b`, attached: [], ok: true },
  ])
  // No tree reader and a failing one both give an empty list.
  expect(await listQaProofs({ readFile: files.readFile }, 'w')).toEqual([])
  expect(await listQaProofs({ ...files, readTree: () => Promise.reject() }, 'w')).toEqual([])
})

// The folder "ab" starts with "a" but not with "a/", so it does not pass as a place inside it.
test.each([
  [`${QA_PROOFS_DIR}/a/shots`, 'a/shots'],
  [`${QA_PROOFS_DIR}/a/../../..`, 'a'],
  [`${QA_PROOFS_DIR}/ab`, 'a'],
  ['.git', 'a'],
])('a proof that names the folder %s stays in its own', async (dir, kept) => {
  const files = storeOf({ a: { steps: [], dir, attached: ['1.png', '../../../../.env'] } })
  expect(await listQaProofs(files, 'w')).toMatchObject([
    { dir: `${QA_PROOFS_DIR}/${kept}`, attached: ['1.png'] },
  ])
})

test('a file has an address only where its bytes can be read', async () => {
  const address = (files: object) => qaProofBlobUrl(files, 'w', { dir: 'd' }, 'a.png')
  expect(await address({ readBytes: async () => new Blob(['x']) })).toMatch(/^blob:/)
  expect(await address({ readBytes: () => Promise.reject() })).toBeNull()
  expect(await address({})).toBeNull()
})

test('a file name that leads out of the proof is not read', async () => {
  const readBytes = async () => new Blob(['x'])
  // The reader would deliver bytes for this name, so null shows that the name was refused first.
  expect(await qaProofBlobUrl({ readBytes }, 'w', { dir: 'd' }, '../../.env')).toBeNull()
})

test('neither the scenario nor the environment can add to the command', () => {
  // A single quote closes the quoted word, is added escaped, and opens the word again.
  expect(qaProveCommand("it's done")).toBe("crv qa prove --env local --scenario 'it'\\''s done' --agent")
  expect(qaProveCommand('s', 'x; rm a')).toBe("crv qa prove --env 'x; rm a' --scenario 's' --agent")
})
