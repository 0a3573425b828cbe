/*
 * Tests the machines tab through the drawn screen, with a fake data port for the nodes and a fake
 * service for asks and sessions. Each test sets its replies, draws, presses what a person would
 * press, and checks texts, stored selection, routes or requests. Helpers at the top find a card's
 * header, read the true order of the cards and build lists of asks.
 */
import { act, fireEvent, screen, within } from '@testing-library/react-native'
import { router } from 'expo-router'
import { claimPrompt } from '../controls/frame/promptHandoff'
import { useNodeStore } from '../data/nodeStore'
import type { DataPort } from '../data/port/dataPort'
import { queryClient } from '../data/queryClient'
import { setLang } from '../languages/language'
import { NodeRelayError } from '../service/failure'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { MachinesScreen } from './MachinesScreen'

const THREADS = '/proxy/sessions?limit=60'
const ASKS = '/api/ask?status=open'

const draw = (nodes: Partial<DataPort['nodes']>) => drawOver(nodes, <MachinesScreen />)
/**
 * The row's own press area comes before the buttons of the detail, so the first button in a card
 * is its header, open or closed.
 */
const header = (id: string) => within(screen.getByTestId(`machine-${id}`)).getAllByRole('button')[0]!
/** The list moves its cells by position, so the order of the tree says nothing. */
function order(): string[] {
  // Climbs from a card to the nearest parent that carries an index, which is the list's cell.
  const indexOf = (view: ReactTestInstance): number => view.props.index ?? indexOf(view.parent!)
  const cards = screen.getAllByTestId(/^machine-/)
  return cards.sort((a, b) => indexOf(a) - indexOf(b)).map(({ props }) => props.testID)
}
type ReactTestInstance = ReturnType<typeof screen.getByTestId>

/**
 * Collects the strings of a drawn tree. It accepts one view, several or null, as toJSON may return
 * any of these.
 */
const textsOf = (drawn: ReturnType<typeof screen.toJSON> | string): string[] =>
  typeof drawn === 'string'
    ? [drawn]
    : [drawn].flat().flatMap((view) => view?.children?.flatMap(textsOf) ?? [])

/**
 * Makes one open ask per host, with the position as its id, so the ids are unique within one
 * reply; no hosts give an empty list.
 */
const asksFrom = (...hosts: string[]) => ({
  asks: hosts.map((host, at) => ({ id: `${at}`, subject: 'Go?', createdAt: 1, origin: { host } })),
})

// Each test starts signed in and with no open asks; a test that needs some sets the same route
// again.
beforeEach(() => {
  fakeService.on(ASKS, { body: asksFrom() })
  signInAs()
})

test('machines are listed by state, the selected one first; only those that are let in get selected', async () => {
  // The machines are given in the reverse of the expected order, so the check cannot pass without
  // sorting.
  draw(list(machine('new', { status: 'pending' }), machine('away'), machine('here', { online: true })))
  await screen.findByTestId('machine-here')
  expect(order()).toEqual(['machine-here', 'machine-away', 'machine-new'])

  fireEvent.press(header('away'))
  expect(useNodeStore.getState().selectedNodeId).toBe('away')
  expect(order()).toEqual(['machine-away', 'machine-here', 'machine-new'])
  expect(header('away')).toBeExpanded()

  // A pending machine opens when pressed but leaves the selection with "away". Opening it also
  // closes "away", as only one card is open at a time.
  fireEvent.press(header('new'))
  expect(useNodeStore.getState().selectedNodeId).toBe('away')
  expect(header('away')).toBeCollapsed()
  expect(header('new')).toBeExpanded()
  fireEvent.press(header('new'))
  expect(header('new')).toBeCollapsed()
})

test('asks are counted on their machine, and in the banner when they are of none', async () => {
  // Ten asks come from "Studio.local" and belong to the machine "studio"; the eleventh has a host
  // that no machine matches and goes to the banner. The badge stops at "9+", while the answer
  // button gives the full 10.
  fakeService.on(ASKS, { body: asksFrom(...Array(10).fill('Studio.local'), 'elsewhere') })
  draw(list(machine('studio')))
  expect(await screen.findByText('9+')).toBeTruthy()
  fireEvent.press(screen.getByText('Agents are waiting for your answer: 1'))
  fireEvent.press(header('studio'))
  fireEvent.press(screen.getByText('Answer (10)'))
  expect(jest.mocked(router.push).mock.calls).toEqual([['/zavivedod'], ['/zavivedod']])
})

test('an online machine shows its latest four sessions, and each opens where it belongs', async () => {
  // A higher id means an older session: id 1 falls on 9 January and id 5 on 5 January. "Talk 5" is
  // therefore the one left out when four are shown.
  const session = (id: number, fields: object) => ({
    id: `s ${id}`,
    workspaceId: 'shop',
    kind: 'agent',
    agent: 'claude',
    title: `Talk ${id}`,
    lastActivity: new Date(2026, 0, 10 - id).toISOString(),
    ...fields,
  })
  // The second session is a shell, so its press must lead to the terminal route with cmd=shell,
  // although it names an agent.
  const sessions = [1, 2, 3, 4, 5].map((id) =>
    session(id, id === 2 ? { kind: 'shell', agent: 'gemini' } : {}),
  )
  fakeService.on(THREADS, { body: { sessions } })
  // The slash in this id and the space in the session ids show that links encode them, as a%2Fb
  // and s%201.
  draw(list(machine('a/b', { name: 'mini.home', online: true })))
  await screen.findByTestId('machine-a/b')
  fireEvent.press(header('a/b'))
  // Read right after the press, before the reply can arrive, so the loading text must be there at
  // once.
  expect(screen.getByText('Looking at sessions…')).toBeTruthy()
  fireEvent.press(await screen.findByText('Talk 1'))
  fireEvent.press(screen.getByText('Talk 2'))
  expect(screen.getByText('Talk 4')).toBeTruthy()
  expect(screen.queryByText('Talk 5')).toBeNull()
  expect(jest.mocked(router.push).mock.calls).toEqual([
    ['/task?kind=session&node=a%2Fb&ws=shop&sid=s%201&agent=claude'],
    ['/term?node=a%2Fb&ws=shop&cmd=shell&sid=s%202'],
  ])

  fireEvent.press(screen.getByTestId('ask-boko-a/b'))
  const home = String(jest.mocked(router.navigate).mock.lastCall?.[0])
  // Takes the prompt back out of the home link. The claim below succeeds only if the same text was
  // also handed over, which ties the two ways together.
  const q = decodeURIComponent(home.replace('/?q=', ''))
  expect(q).toMatch(/^Tell me about the machine mini \(online\).*\nSessions the phone sees: «Talk 1»/)
  expect(claimPrompt('typed', q)).toBe(true)
})

test('a shell that has ended leaves the open card, also when a conversation has its id', async () => {
  const entry = (id: string, kind: string) => ({
    id,
    kind,
    workspaceId: 'shop',
    agent: 'claude',
    title: `${kind} ${id}`,
  })
  // Two replies in turn: the first has a shell and a conversation that share the id 1, the second
  // has lost the shell and gained another conversation. Line keys made of the id alone would clash
  // here.
  fakeService.on(
    THREADS,
    { body: { sessions: [entry('1', 'shell'), entry('1', 'agent')] } },
    { body: { sessions: [entry('2', 'agent'), entry('1', 'agent')] } },
  )
  draw(list(machine('a', { online: true })))
  await screen.findByTestId('machine-a')
  fireEvent.press(header('a'))
  await screen.findByText('shell 1')
  // Makes the queries fetch again, which brings in the second reply.
  await act(() => queryClient.invalidateQueries())
  await screen.findByText('agent 2')
  // A line that React lost track of is no longer found by a query, but still drawn.
  expect(textsOf(screen.toJSON())).not.toContain('shell 1')
})

test('of 1000 machines only those in view are drawn, and only the open one is asked', async () => {
  fakeService.on(THREADS, { body: { sessions: [] } })
  // The ids run from m1000 to m1999, and m1001 stands near the top, where its card is drawn
  // without scrolling.
  draw(list(...Array.from({ length: 1000 }, (_, n) => machine(`m${1000 + n}`, { online: true }))))
  await screen.findByTestId('machine-m1001')
  fireEvent.press(header('m1001'))
  await screen.findByText('Nothing is running there right now.')
  expect(screen.getAllByTestId(/^machine-/).length).toBeLessThan(30)
  // Every machine is online and could be asked for sessions, so any proxy request that is not for
  // m1001 would mean that a closed card asks too.
  expect(fakeService.sent(/\/proxy\//).filter(({ line }) => !line.includes('/m1001/'))).toEqual([])
})

test('a machine that sleeps can be woken, and after a refusal tried again', async () => {
  // Replaced by the real reject function once wake is called, so the test can hold the request
  // open, see "Waking…", and only then let it fail.
  let refuse = (_: Error) => {}
  const wake = jest.fn(() => new Promise<never>((_resolve, reject) => (refuse = reject)))
  draw({ ...list(machine('a', { state: 'asleep', canWake: true })), wake })
  await screen.findByTestId('machine-a')
  fireEvent.press(header('a'))
  fireEvent.press(screen.getByText('Wake'))
  expect(await screen.findByText('Waking…')).toBeTruthy()
  await act(async () => refuse(new NodeRelayError('wake_no_peer', 409)))
  // The label returns to "Wake" after the refusal, which shows that the pending state has ended
  // and the button can be pressed again.
  expect(await screen.findByText('Wake')).toBeTruthy()
  expect(wake).toHaveBeenCalledWith('a')
})

// Changes the language while the screen stands, so the same empty list must redraw in English
// without being drawn anew. This also leaves the shared language set to English at the end.
test('an empty list says how to begin, in the language of the app', async () => {
  act(() => setLang('ru'))
  draw(list())
  expect(screen.getByText('Смотрю, какие машины есть…')).toBeTruthy()
  expect(await screen.findByText(/^Машин пока нет\./)).toBeTruthy()
  act(() => setLang('en'))
  expect(screen.getByText(/^No machines yet\./)).toBeTruthy()
})
