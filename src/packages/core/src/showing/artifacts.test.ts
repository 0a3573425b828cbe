/*
 * Checks how artifacts are named and validated, and how their documents are fetched. The
 * validation tests call pure functions, while the fetching tests put a fake peer in place of the
 * network and compare the requests it recorded or the error that came out.
 */
import { fakePeer } from '../fakePeer'
import { fetchArtifactDoc, fetchArtifactDocs } from './artifactDocs'
import { artifactMediaForPath, artifactTitleForPath, DOCX_MEDIA, validateArtifact } from './artifacts'

// The query goes before the last slash is sought, so the slash in '?x=1/y' does not count. A
// leading dot starts no extension, and a path that ends in a slash is its own title.
test.each([
  ['Notes.MD', 'text/markdown', 'Notes.MD'],
  ['a/b.pdf?x=1/y#top', 'application/pdf', 'b.pdf'],
  ['a/.md', null, '.md'],
  ['dir.md/readme', null, 'readme'],
  ['docs/#top', null, 'docs/'],
])('the path %s', (path, media, title) => {
  expect([artifactMediaForPath(path), artifactTitleForPath(path)]).toEqual([media, title])
})

const named = { id: 'a', title: 'A' }

// An array passes as an object and fails only at its id. An empty text or base64 counts as a given
// body, but a blank src does not.
test.each([
  [null, 'expected an object'],
  [[], 'id is required'],
  [{ id: 'a', title: ' ' }, 'title is required'],
  [named, "media '(empty)' is not"],
  [{ ...named, media: '  ' }, "media '  ' is not"],
  [{ ...named, media: 'text/html', src: ' ' }, 'a body is required'],
  [{ ...named, media: DOCX_MEDIA, text: '' }, 'docx cannot come as text'],
  [{ ...named, media: 'text/x-markdown', base64: '' }, 'text/markdown is inlined as text'],
])('%j is refused', (value, message) => {
  expect(validateArtifact(value)).toContain(`artifact: ${message}`)
})

test('a good artifact comes back with its canonical media and only the fields that fit', () => {
  const given = {
    id: ' a ',
    title: 'A',
    media: 'Application/X-PDF; v=1',
    text: ' ',
    base64: '',
    size: '1',
    hash: ' ',
    x: 1,
  }
  // The strict comparison also fails on keys that hold undefined, so size, hash and x must be
  // absent altogether.
  expect(validateArtifact(given)).toStrictEqual({ ...named, media: 'application/pdf', text: ' ', base64: '' })
  // With a src present, the rule that HTML is inlined as text is not applied, so the base64
  // passes.
  expect(validateArtifact({ ...named, media: 'text/html', base64: '', src: ' /a ' })).toMatchObject({
    src: '/a',
  })
})

test('documents are asked for with cookies, and with id and version encoded', async () => {
  const { transport: fetchImpl, sent } = fakePeer({ body: { more: 'true' } })
  expect(await fetchArtifactDocs('https://s/', { limit: 0, fetchImpl })).toEqual({ docs: [], more: false })
  expect(await fetchArtifactDoc('https://s', 'a/b', { version: '1&x', fetchImpl })).toEqual({ more: 'true' })
  // The base gives the same address with or without its closing slash.
  expect(sent).toEqual(
    ['', '/a%2Fb?version=1%26x'].map((rest) => ({
      line: `GET https://s/api/artifact-docs${rest}`,
      headers: {},
      credentials: 'include',
    })),
  )
})

test.each([
  [
    'offline' as const,
    { name: 'ArtifactDocOffline', message: 'artifact door unreachable: Network request failed' },
  ],
  [
    { status: 403, body: { error: 'no' } },
    { name: 'ArtifactDocRefused', status: 403, message: 'no' },
  ],
  [{ status: 502, body: '<html>' }, { message: 'artifact door refused: HTTP 502' }],
  [{ body: '<html>' }, { name: 'SyntaxError' }],
])('the answer %j fails', async (answer, error) => {
  await expect(fetchArtifactDocs('', { fetchImpl: fakePeer(answer).transport })).rejects.toMatchObject(error)
})
