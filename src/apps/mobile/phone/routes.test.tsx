import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { ExpoRoot, router } from 'expo-router'
import requireContext from 'expo-router/build/testing-library/require-context-ponyfill'
import { Dimensions, Platform, StyleSheet } from 'react-native'
import { queryClient } from '../src/data/queryClient'
import { saveSession } from '../src/session/storedSession'

// Without its types: they would pull the whole hub into the app's type check, among the phone's globals.
const { hubControl } = require('../../hub/src/controlClient')
const { jar } = require('./network')
// biome-ignore lint/suspicious/noReactNativeDeepImports: the list of styles is published nowhere else
const PHONE_STYLES = require('react-native/Libraries/Components/View/ReactNativeStyleAttributes').default
// Under Jest the library leaves out the code that reads style animations on the phone, and throws at a bad one.
const { CSSManager } = require('react-native-reanimated/lib/module/css/native/managers')
const WORKSPACE = 'Northlight Studio'
const PATIENCE = { timeout: 60_000 }

const routes = requireContext(join(__dirname, '../routes'))
const paths = routes
  .keys()
  .filter((file) => !/_layout|\+native-intent/.test(file))
  .map((file) => file.replace(/^\.|\/\(tabs\)|(index)?\.tsx$/g, '').replace(/\[\w+\]|\+/, 'x'))

/** Screens that only appear after a press: the address to start at, what to press, and a text that then shows. */
const WAYS: [start: string, presses: (string | RegExp)[], shown: string | RegExp][] = [
  ['/', ['Help me plan my day'], /local hub/],
  ['/tasks', [/Put half portions of jam/], /I am a played agent/],
  ['/tasks', [/Put half portions of jam/, /^Diff/], /^@@/],
  ['/tasks', [/Evening prices/], 'How do the evening prices work?'],
  ['/term?node={machine}&ws=example&cmd=shell', [], /[#$%] *$/],
  ['/files', ['README.md'], /# Tea counter/],
  ['/talk', [/Northlight film/], /The render farm is free/],
  ['/pult?id=tea-house', [], 'Start a task'],
  ['/s/{surface}', [], 'Who does what this week.'],
  ['/canvas', ['Build the map', /^till/, 'Propose (RLM)'], 'The agent is thinking…'],
  ['/board', ['Gift cards at the till'], 'move to'],
  ['/library', ['How hot the water should be'], /temperatures\.svg/],
]

const key = randomUUID()
const control = hubControl({ url: process.env.CORVANE_APP_ORIGIN!, key }, 'phone@corvane.example')
let hub: ChildProcess

beforeAll(async () => {
  // The hub ends when this channel closes, which it also does when the tests crash.
  hub = spawn(process.execPath, ['--import', 'tsx', join(__dirname, '../../hub/src/main.ts')], {
    env: { ...process.env, PORT: process.env.PHONE_PORT, HUB_CONTROL_KEY: key, HUB_QUIET: '1' },
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  })
  const who = { kind: 'session', email: control.account, workspace: WORKSPACE }
  const { cookieName, secret, orgId } = await waitFor<Record<string, string>>(
    () => control.admit(who),
    PATIENCE,
  )
  jar.set(cookieName, `${cookieName}=${secret}`)
  await saveSession({ mode: 'cookie', orgId, email: control.account })
}, PATIENCE.timeout)
afterAll(() => hub.kill())

type Drawn = typeof screen.UNSAFE_root

function* around(view: Drawn): Generator<Drawn> {
  for (let outer = view.parent; outer; outer = outer.parent) yield outer
}

const isScroller = ({ type }: Drawn) => String(type) === 'RCTScrollView'

function* touchFaults(view: Drawn) {
  const kind = String(view.type)
  // Touches on a sheet go through the scroll views around the component that draws it, although it lies above them.
  if (/^(TextInput|Modal)$/.test(kind)) {
    const eatsTaps = (outer: Drawn) => isScroller(outer) && !outer.props.keyboardShouldPersistTaps
    if ([...around(view)].some(eatsTaps)) yield `the first tap beside a ${kind} only puts the keyboard away`
  }
  if (isScroller(view) && !view.props.horizontal && !view.props.nestedScrollEnabled) {
    const outer = [...around(view)].find(
      (one) => String(one.type) === 'Modal' || (isScroller(one) && !one.props.horizontal),
    )
    if (outer && isScroller(outer)) yield 'a scroll view gets no drags inside another'
  }
}

/** Only some native components understand the browser's `aria-` properties, and Text does not know all of them. */
function* readerFaults({ type, props }: Drawn) {
  const kind = String(type)
  if (props['aria-label'] && !/^(View|Text|TextInput|Image)$/.test(kind)) yield `a ${kind} has no name`
  const speaks = /^(alert|status)$/.test(props.role) || (props['aria-live'] ?? 'off') !== 'off'
  if (speaks && !(kind === 'View' ? props['aria-live'] : props.accessibilityLiveRegion)) {
    yield `a ${kind} that changes is not read out`
  }
  if (speaks && kind === 'View' && props.collapsable !== false) {
    yield 'a view that changes may be left out, and is then not read out'
  }
}

function* pictureFaults(view: Drawn) {
  const kind = String(view.type)
  if (!kind.startsWith('RNSVG')) return
  if (kind.startsWith('RNSVGSvgView')) {
    if (StyleSheet.flatten(view.props.style).opacity != null) yield "a picture's opacity counts twice"
  } else if (!/Gradient/.test(kind)) {
    const { children: _, ...shape } = view.props
    const values = Object.values(shape).filter((value) => typeof value === 'string')
    if (values.some((value) => value.endsWith('%'))) yield 'a shape in percent keeps its first size'
    if (/NaN|Infinity/.test(shape.d)) yield 'a path that cannot be read ends the app'
  }
}

/** What is drawn now and would fail, or be ignored, on the phone only. */
function* faultsOnScreen() {
  if (screen.queryByText('This screen stopped')) yield 'the page has stopped'
  for (const view of screen.UNSAFE_root.findAll(({ type }: { type: unknown }) => typeof type === 'string')) {
    for (const [name, value] of Object.entries(StyleSheet.flatten(view.props.style) ?? {})) {
      const read = PHONE_STYLES[name]?.process
      if (!(name in PHONE_STYLES)) yield `a style that the phone does not know: ${name}`
      else if (read && value != null && read(value) == null) yield `the phone cannot read ${name}: ${value}`
    }
    if (StyleSheet.flatten(view.props.style)?.height === 0) {
      // A browser lets it overflow and tells its real height.
      const [measured] = view.findAll(({ props }: typeof view) => props.onLayout)
      if (measured && StyleSheet.flatten(measured.props.style)?.position !== 'absolute') {
        yield 'a view is measured in the flow of one without height'
      }
    }
    const holdsText = view.children.some((child: unknown) => typeof child === 'string')
    if (holdsText && !/Text/.test(String(view.type))) yield 'text outside a text element'
    if (StyleSheet.flatten(view.props.style)?.fontWeight) yield 'a weight that does not name its face'
    yield* readerFaults(view)
    yield* touchFaults(view)
    yield* pictureFaults(view)
  }
  for (const { instance } of screen.UNSAFE_root.findAll((view: Drawn) => view.instance?._cssStyle)) {
    new CSSManager({ viewTag: 1 }).update(instance._cssStyle)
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

  // In a wider window the app would open the desktop.
  Dimensions.set({ window: { width: 390, height: 844, scale: 3, fontScale: 1 } })
  render(<ExpoRoot context={routes} location="/" />)
  // The first start opens the guide to the permissions by itself.
  await screen.findByText('Permissions', {}, PATIENCE)
  const installed = await fetch(`${process.env.CORVANE_APP_ORIGIN}/api/surfaces/install`, {
    method: 'POST',
    body: JSON.stringify({ code: 'team-2345' }),
  })
  const surface = (await installed.json()).id
  const machines: NodeRecord[] = await control.machines()
  const machine = machines.find(({ online, space }) => online && space?.name === WORKSPACE)!.id

  const look = async () => {
    await settle()
    for (const fault of faultsOnScreen()) note(fault)
  }
  const find = async (words: string | RegExp) => (await screen.findAllByText(words, {}, PATIENCE))[0]!
  const visit = async (address: string) => {
    act(() => router.canDismiss() && router.dismissAll())
    act(() => router.navigate(address as never))
    await look()
  }
  for (path of paths) await visit(`${path}?node=${machine}&ws=example`)
  for (const [start, presses, shown] of WAYS) {
    path = [start, ...presses].join(' > ')
    await visit(start.replace('{surface}', surface).replace('{machine}', machine))
    for (const words of presses) {
      fireEvent.press(await find(words))
      await look()
    }
    await find(shown)
    await look()
  }
  expect([...faults].map(([fault, at]) => `${at}: ${fault}`)).toEqual([])
}, 600_000)
