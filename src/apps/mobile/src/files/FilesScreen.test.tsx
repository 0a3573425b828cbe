/*
 * Drives the whole files screen against a fake service, from the sign-in gate through the tree to
 * the viewers. `open` signs in, registers the replies and draws the screen; `view` adds the reply
 * for one file and taps its row. The expectations lean on exact sizes, since rows, lines and byte
 * limits decide what is drawn.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeService, type Reply } from '../testing/fakeService'
import { fakeWebView } from '../testing/fakeWebView'
import { FilesScreen } from './FilesScreen'

const folder = (name: string, file: string) => ({
  type: 'folder',
  name,
  children: [{ path: `${name}/${file}` }],
})
/**
 * Waits for the text to appear, so it also serves for rows that come with a later reply.
 */
const tap = async (name: string) => fireEvent.press(await screen.findByText(name))

/**
 * Only `tea` has a project reply, so these tests rely on the first workspace being the selected
 * one.
 */
function open(tree: unknown[], params = {}) {
  signInAs()
  setRoute({ params })
  fakeService.on('/workspaces', { body: [{ id: 'tea', dirty: true }, { id: 'jam' }] })
  fakeService.on('/tea/project', { body: { tree, git: { changes: [{ path: 'main.js', status: 'M' }] } } })
  drawOver(list(machine('m', { name: 'Studio', online: true })), <FilesScreen />)
}

/**
 * The reply is registered before the tap, which is what asks for the file.
 */
async function view(path: string, reply: Reply) {
  fakeService.on(`/files/${path}`, reply)
  open([{ path }])
  await tap(path)
}

test('signed out, the gate offers both ways on', () => {
  signOutNow()
  drawOver(list(machine('m')), <FilesScreen />)
  expect(screen.getByRole('button', { name: 'Sign in' })).toBeTruthy()
  expect(screen.getByRole('button', { name: 'Connect a machine' })).toBeTruthy()
})

test('a toggle outlasts a change of view, but not the opening of a file', async () => {
  // No workspace is called `gone`, so the screen falls back to the first, `tea`; the dot in its
  // label marks it as dirty.
  open([folder('docs', 'a.md'), folder('notes', 'b.md'), { path: 'main.js' }], { view: 'docs', ws: 'gone' })
  await screen.findByText('a.md')
  expect(screen.getByRole('button', { name: 'tea ·', selected: true })).toBeTruthy()
  expect(screen.queryByText('main.js')).toBeNull()
  await tap('docs')
  await tap('All files')
  expect(screen.getByText('M')).toBeTruthy()
  expect(screen.queryByText('b.md')).toBeNull()
  await tap('ReruZare')
  expect(screen.queryByText('a.md')).toBeNull()
  await tap('b.md')
  // No reply was registered for `b.md`, hence the error. Going back then shows `a.md` again: the
  // closing of `docs` was forgotten when the file took the place of the tree.
  await screen.findByText('Could not read the file.')
  fireEvent.press(screen.getByRole('button', { name: 'Back' }))
  await screen.findByText('a.md')
})

test('a large tree draws the rows that are scrolled to, up to the last, each at its place and depth', async () => {
  const children = Array.from({ length: 1000 }, (_, n) => ({ path: `src/${n}.js` }))
  open([{ type: 'folder', name: 'src', open: true, children }, { path: 'main.js' }])
  await screen.findByText('0.js')
  expect(screen.queryByText('999.js')).toBeNull()
  fireEvent.scroll(screen.getByTestId('files-tree'), { nativeEvent: { contentOffset: { y: 990 * 44 } } })
  expect(screen.queryByText('0.js')).toBeNull()
  // Rows are 44 high and the folder itself is row 0, so `999.js` is row 1000 and `main.js` row
  // 1001. One level of depth adds 14 to the padding, from 16 to 30.
  expect(screen.getByRole('button', { name: '999.js' })).toHaveStyle({ top: 1000 * 44, paddingLeft: 30 })
  expect(screen.getByRole('button', { name: 'main.js' })).toHaveStyle({ top: 1001 * 44, paddingLeft: 16 })
})

// Pairs stand on both sides of a limit. 256,000 times "é" is 512,000 bytes, exactly 500 KB, and
// still shown; one more byte is refused, though it rounds to the same 500.0 KB. Images turn at
// 3,145,728 bytes, which is 3 × 1024 × 1024. In `long.txt` 4000 line breaks make 4001 lines, one
// more than is shown.
test.each<[string, Reply, string]>([
  ['limit.txt', { body: 'é'.repeat(256_000) }, '500.0 KB'],
  ['over.svg', { body: `${'é'.repeat(256_000)}.` }, 'Too big to preview · 500.0 KB'],
  ['empty.txt', { body: '' }, '0 B'],
  ['a.bin', { body: 'a\0' }, 'Binary file'],
  ['nul.svg', { body: '<svg></svg>\0' }, '12 B'],
  ['long.txt', { body: '\n'.repeat(4000) }, 'Long file, showing the first 4000 lines'],
  ['limit.png', () => new Response(new Uint8Array(3_145_728)), '3.0 MB'],
  ['over.png', () => new Response(new Uint8Array(3_145_729)), 'Too big to preview · 3.0 MB'],
  ['gone.png', { status: 500 }, 'Could not load the image.'],
])('the viewer of %s', async (path, reply, shown) => {
  await view(path, reply)
  await screen.findByText(shown)
})

test('an SVG reaches its page only as the address of an image, and one that is none says so', async () => {
  await view('a.svg', { body: '<svg onload="steal()"><path d="{{path}}"/></svg>' })
  await screen.findByText('48 B')
  // The markup must not stand readable in the source of the page, where its `onload` could run as
  // part of the document.
  expect(JSON.stringify(fakeWebView.props?.source)).not.toContain('steal')
  act(() => fakeWebView.props?.onMessage?.('broken', 'about:blank'))
  expect(screen.getByText('Could not load the image.')).toBeTruthy()
})

test('a second picture shows itself, also after one that was broken', async () => {
  fakeService.on('/files/a.png', () => new Response(new Uint8Array([1])))
  fakeService.on('/files/b.png', () => new Response(new Uint8Array([2])))
  open([{ path: 'a.png' }, { path: 'b.png' }])
  await tap('a.png')
  fireEvent(await screen.findByLabelText('a.png'), 'error')
  screen.getByText('Could not load the image.')
  fireEvent.press(screen.getByRole('button', { name: 'Back' }))
  await tap('b.png')
  const { source } = (await screen.findByLabelText('b.png')).props
  // `Ag==` is the single byte 2 in base64, so this is the content of `b.png` and not that of the
  // first picture. `flat` accepts a source given alone or in an array.
  expect([source].flat()[0].uri).toBe('data:image/png;base64,Ag==')
})

test('the one line of a minified file is cut', async () => {
  // 400,000 bytes stay under the size limit, so the text reaches the line viewer and the cut at
  // 10,000 characters is what is tested.
  await view('a.min.js', { body: 'x'.repeat(400_000) })
  await screen.findByText(/^x{10000}…$/)
})

test('a long text draws the lines that are scrolled to, up to the last one shown', async () => {
  await view('a.txt', { body: Array.from({ length: 4001 }, (_, n) => `line ${n + 1};`).join('\n') })
  await screen.findByText(/line 1;/)
  expect(screen.queryByText(/line 4000;/)).toBeNull()
  fireEvent.scroll(screen.getByTestId('file-lines'), { nativeEvent: { contentOffset: { y: 3990 * 17 } } })
  expect(screen.getByText(/line 4000;$/)).toBeTruthy()
  expect(screen.queryByText(/line 1;/)).toBeNull()
})
