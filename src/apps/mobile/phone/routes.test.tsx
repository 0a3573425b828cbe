import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { act, render, screen, waitFor } from '@testing-library/react-native'
import { ExpoRoot, router } from 'expo-router'
import requireContext from 'expo-router/build/testing-library/require-context-ponyfill'
import { Platform, StyleSheet } from 'react-native'
import { queryClient } from '../src/data/queryClient'
import { saveSession } from '../src/session/storedSession'

// Without its types: they would pull the whole hub into the app's type check, among the phone's globals.
const { hubControl } = require('../../hub/src/controlClient')
// biome-ignore lint/suspicious/noReactNativeDeepImports: the list of styles is published nowhere else
const PHONE_STYLES = require('react-native/Libraries/Components/View/ReactNativeStyleAttributes').default
const PATIENCE = { timeout: 60_000 }

const routes = requireContext(join(__dirname, '../routes'))
const paths = routes
  .keys()
  .filter((file) => !/_layout|\+native-intent/.test(file))
  .map((file) => file.replace(/^\.|\/\(tabs\)|(index)?\.tsx$/g, '').replace(/\[\w+\]|\+/, 'x'))

const key = randomUUID()
const control = hubControl({ url: process.env.CORVANE_APP_ORIGIN!, key }, 'phone@corvane.example')
let hub: ChildProcess

beforeAll(async () => {
  // The channel ends the hub with this process, however that ends.
  hub = spawn(process.execPath, ['--import', 'tsx', join(__dirname, '../../hub/src/main.ts')], {
    env: { ...process.env, PORT: process.env.PHONE_PORT, HUB_CONTROL_KEY: key, HUB_QUIET: '1' },
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  })
  await saveSession({ mode: 'token', token: await waitFor(() => control.token('device'), PATIENCE) })
}, PATIENCE.timeout)
afterAll(() => hub.kill())

/** What is drawn now and would fail, or be ignored, on the phone only. */
function* faultsOnScreen() {
  if (screen.queryByText('This screen stopped')) yield 'the page has stopped'
  for (const view of screen.UNSAFE_root.findAll(({ type }: { type: unknown }) => typeof type === 'string')) {
    for (const name of Object.keys(StyleSheet.flatten(view.props.style) ?? {})) {
      if (!(name in PHONE_STYLES)) yield `a style that the phone does not know: ${name}`
    }
    const holdsText = view.children.some((child: unknown) => typeof child === 'string')
    if (holdsText && !/Text/.test(String(view.type))) yield 'text outside a text element'
  }
}

/** Lets a screen load its code and get its answers; one that never stops asking is looked at as it is. */
async function settle() {
  for (let round = 0; round < 40; round++) {
    await act(() => new Promise((done) => setTimeout(done, 50)))
    if (round > 0 && !queryClient.isFetching()) return
  }
}

test('every route is drawn on Android without a fault', async () => {
  expect(Platform.OS).toBe('android')
  /** Each fault, with the route at which it first showed. */
  const faults = new Map<string, string>()
  let path = '/'
  const note = (fault: string) => faults.set(fault, faults.get(fault) ?? path)
  for (const level of ['error', 'warn'] as const) {
    jest.spyOn(console, level).mockImplementation((...said) => {
      if (!/\bact\(/.test(said[0])) note(said.join(' ').slice(0, 400))
    })
  }

  render(<ExpoRoot context={routes} location="/" />)
  await screen.findAllByLabelText(/Machines/, {}, PATIENCE)
  const [machine] = await control.machines()
  for (path of paths) {
    act(() => router.push(`${path}?node=${machine.id}&ws=example` as never))
    await settle()
    for (const fault of faultsOnScreen()) note(fault)
    if (router.canGoBack()) act(() => router.back())
  }
  expect([...faults].map(([fault, at]) => `${at}: ${fault}`)).toEqual([])
}, 300_000)
