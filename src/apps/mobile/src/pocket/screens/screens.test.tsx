/*
 * Drives the real screens against a fake page and a fake service, with each test playing the part
 * of the page by hand. A test presses something, reads the message that the screen posted, and
 * answers it under the same id. This lets a reply come late, fail or cross with a death of the
 * page, and the tests then check what the person sees or what was sent.
 */
import { notRun } from '@corvane/core/pocket/result'
import { POCKET_ORIGIN } from '@corvane/core/pocket/sandbox/protocol'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import type { ReactElement } from 'react'
import { draw } from '../../testing/draw'
import { setAppActive } from '../../testing/fakeActivity'
import { drawOver, list, machine } from '../../testing/fakeMachines'
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { fakeDocuments } from '../../testing/fakeStores'
import { fakeWebView } from '../../testing/fakeWebView'
import { PocketRuntime } from '../PocketRuntime'
import { PocketHostScreen } from './PocketHostScreen'
import { PocketScreen } from './PocketScreen'

const READY = { type: 'ready', caps: { origin: POCKET_ORIGIN, indexedDB: true, wasm: true, worker: true } }
/**
 * One of two files is checked out, so b.ts can stand for a file not yet on disk. The sizes come
 * out as round figures, 1.0 and 2.0 KB.
 */
const REPO = {
  oid: 'abcdef0123',
  tree: ['a.ts', 'b.ts'],
  checkout: ['a.ts'],
  stats: { files: 2, bytes: 1024, packBytes: 2048, ms: 5 },
  entry: 'a.ts',
}

const pageSays = (message: object) =>
  act(async () => fakeWebView.props?.onMessage?.(JSON.stringify(message), ''))
const lastSent = () => JSON.parse(fakeWebView.postMessage.mock.lastCall[0])
/**
 * Answers the latest message only, so a test must reply before it causes the next one to be sent.
 */
const answer = (message: object) => pageSays({ id: lastSent().id, ...message })
/**
 * The async act also waits for promises that the press settles, so the state is up to date when it
 * returns.
 */
const press = (name: string) => act(async () => void fireEvent.press(screen.getByText(name)))

/**
 * The order matters: the page has to be mounted before it can say that it is ready, and the tests
 * rely on a host that is ready when this returns.
 */
async function open(element: ReactElement) {
  signInAs()
  drawOver(list(machine('n', { name: 'Studio' })), element)
  await waitFor(() => expect(fakeWebView.props).not.toBeNull())
  await pageSays(READY)
}

test('a host that is made after the page has loaded is ready, unless the page has died since', async () => {
  const onHost = jest.fn()
  // Each drawing passes a new callback, which is what makes the runtime report a host again.
  const anew = () => screen.rerender(<PocketRuntime onHost={(host) => onHost(host?.snapshot.ready)} />)
  draw(<PocketRuntime onHost={() => {}} />)
  await waitFor(() => expect(fakeWebView.props).not.toBeNull())
  await pageSays(READY)
  anew()
  act(() => fakeWebView.props?.onGone?.())
  anew()
  // True is the host made after loading, undefined is a call without a host, and false is the one
  // made after the death.
  expect(onHost.mock.calls).toEqual([[true], [undefined], [false]])
})

test('when the computer drops out the phone runs the files of the press, although a clone has ended meanwhile', async () => {
  // Holds the computer's first call open, so that the clone can finish while the run is still
  // waiting.
  const drop = fakeService.hold('/pocket/hello')
  await open(<PocketScreen />)
  fireEvent.press(await screen.findByText('Studio'))
  await press('Run')
  await press('Clone from GitHub')
  // A total of 0 also checks that the label leaves out the slash.
  await answer({ type: 'progress', phase: 'Receiving', loaded: 3, total: 0 })
  screen.getByText('Cloning… Receiving 3')
  await answer({ type: 'repo', repo: REPO })
  await answer({ type: 'file', text: 'cloned', fetched: false })
  screen.getByText('1 of 2 files on the phone')
  expect(screen.getByLabelText('Source of a.ts').props.value).toBe('cloned')

  // Only now does the computer fail. The editor already shows the clone, yet the files sent to the
  // phone must be the sample's, whose entry is src/index.ts.
  drop({ status: 502 })
  await waitFor(() => expect(lastSent().type).toBe('build-run'))
  expect(Object.keys(lastSent().files)).toContain(lastSent().job.entry)
  expect(lastSent().job.entry).toBe('src/index.ts')
  await answer({ type: 'result', result: notRun({ kind: 'exception', message: 'boom' }) })
  screen.getByText('Studio dropped out, so the next one ran it')
  screen.getByText('exception: boom')
})

test('the edits wait while a link has taken the screen down', async () => {
  await open(<PocketScreen />)
  fireEvent.changeText(screen.getByLabelText('Source of src/routes.ts'), 'half a thought')
  // Unmounted without going back, so nothing is reset and the second drawing finds the edit.
  screen.unmount()
  draw(<PocketScreen />)
  expect(screen.getByLabelText('Source of src/routes.ts').props.value).toBe('half a thought')
})

test('the keys of a request wait too, though not on the device', async () => {
  await open(<PocketScreen />)
  fireEvent.changeText(screen.getByLabelText('Vars'), 'KEY=hush')
  fireEvent.changeText(screen.getByLabelText('Source of src/routes.ts'), 'half a thought')
  screen.unmount()
  draw(<PocketScreen />)
  expect(screen.getByLabelText('Vars').props.value).toBe('KEY=hush')
  // Leaving the app gets the project written to the device.
  act(() => setAppActive(false))
  const onDevice = () => [...fakeDocuments.kept.values()].join()
  // Waiting for the edit first shows that a write has taken place; without that, the missing key
  // in the next check would prove nothing.
  await waitFor(() => expect(onDevice()).toContain('half a thought'))
  expect(onDevice()).not.toContain('hush')
})

test("an error's place opens its file, and a failed clone leaves the edits", async () => {
  await open(<PocketScreen />)
  fireEvent.changeText(screen.getByLabelText('Source of src/routes.ts'), 'edited')
  await press('Run')
  expect(lastSent().files['src/routes.ts']).toBe('edited')
  // The place has no source text, so the link is made of the path, line and column alone.
  const at = { file: 'src/notes.ts', line: 2, column: 3 }
  await answer({ type: 'result', result: notRun({ kind: 'exception', message: 'x', at }) })
  await press('src/notes.ts:2:3')
  screen.getByLabelText('Source of src/notes.ts')

  await press('Clone from GitHub')
  await answer({ type: 'repo', repo: REPO })
  // The repository arrives but reading its file fails, which must count as a failed clone: the dot
  // shows that the edited sample is still loaded.
  await answer({ type: 'file', error: 'unreadable' })
  screen.getByText('Could not get the repository. Check the address and try again.')
  screen.getByText('src/routes.ts •')
})

test("the developer's screen follows a death of the page, and opens a file that was not on disk", async () => {
  await open(<PocketHostScreen />)
  await press('Clone')
  // The page dies while the clone is unanswered. It is mounted a second time, and the clone still
  // gets its answer without another press.
  act(() => fakeWebView.props?.onGone?.())
  screen.getByText('starting…  restarts: 1')
  expect(fakeWebView.mounts).toBe(2)
  await pageSays(READY)
  await answer({ type: 'repo', repo: REPO })
  await press('○ b.ts')
  await answer({ type: 'file', text: 'b', fetched: true })
  // The count has risen from 1 to 2 with the opened file, while the checked out size is still the
  // clone's.
  screen.getByText('abcdef0 · 2 of 2 files on disk · 1.0 KB checked out · pack 2.0 KB · 5 ms')
  screen.getByText('b.ts  (checked out on open)')
})
