/*
 * Tests the live canvas as a person uses it, by pressing buttons found by name against a fake
 * service, and then tests the layout helpers on their own. The first group follows an expansion
 * through its ends: answered, answer lost, workspace switched, person changed. Next come the notes
 * for an empty map and for a failed or empty list. The last tests call levelView and fitted
 * directly with worked numbers.
 */
import type { ImportMap, ImportMapNode } from '@corvane/core/canvas/importMap'
import { importMapToCanvas } from '@corvane/core/canvas/mapLayout'
import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { queryClient } from '../../data/queryClient'
import { qkPult } from '../../data/queryKeys'
import { draw } from '../../testing/draw'
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { untilCalm } from '../../testing/untilCalm'
import { LiveCanvas } from './LiveCanvas'
import { fitted, levelView } from './levelView'

const pkg = (id: string, more?: Partial<ImportMapNode>): ImportMapNode => ({
  id,
  level: 'pkg',
  path: id,
  status: 'pure',
  why: '',
  ...more,
})
const mapOf = (nodes: ImportMapNode[], edges: ImportMap['edges'] = []) => ({
  nodes,
  edges,
  progress: { mapped: 3, total: 10 },
})
/**
 * The answer after an expansion: the contains edge puts the symbol inside the package, so a button
 * named total appears only once that level has been entered.
 */
const expanded = mapOf(
  [pkg('till', { expanded: true }), pkg('bill', { level: 'sym', name: 'total' })],
  [{ from: 'till', to: 'bill', kind: 'contains' }],
)
const button = (name: string) => screen.findByRole('button', { name })
const press = async (name: string) => fireEvent.press(await button(name))

// Two workspaces, each with its own map, so a card's name tells which map is on screen: till for
// shop, pages for site.
beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation(() => {})
  signInAs()
  fakeService.on('/workspaces', { body: [{ id: 'shop' }, { id: 'site' }] })
  fakeService.on('/shop/map', { body: mapOf([pkg('till')]) })
  fakeService.on('/site/map', { body: mapOf([pkg('pages')]) })
})

/**
 * Holds back the answer to the expansion, so a test can act while it is under way and then let it
 * end with finish.
 */
async function startExpanding() {
  const answer = fakeService.hold('POST /shop/map/expand')
  const drawn = draw(<LiveCanvas nodeId="n" />)
  await press('till')
  await press('Expand')
  return { drawn, finish: () => answer({ body: expanded }) }
}

test('an expansion runs once and enters the package; the pill goes up before it leaves', async () => {
  const { finish } = await startExpanding()
  await press('Expanding…')
  finish()
  await button('total')
  // The undefined body belongs to the request that loads the map. One body after it means the
  // press on Expanding… sent no second expansion.
  expect(fakeService.sent(/\/map/).map(({ body }) => body)).toEqual([undefined, { node: 'till' }])

  await press('Up')
  await press('till')
  await button('Step inside')
  await press('Propose (RLM)')
  expect(router.push).toHaveBeenCalledWith('/propose?node=n&ws=shop&target=till')
  expect(router.back).not.toHaveBeenCalled()
  await press('Back')
  expect(router.back).toHaveBeenCalled()
})

// The request fails, but the map read afterwards shows the package as expanded. That has to count
// as success: the level opens and no error is shown.
test('an expansion whose answer was lost is taken from the map', async () => {
  fakeService.on('POST /shop/map/expand', 'offline')
  draw(<LiveCanvas nodeId="n" />)
  await press('till')
  fakeService.on('GET /api/nodes/n/proxy/workspaces/shop/map', { body: expanded })
  await press('Expand')
  await button('total')
  expect(screen.queryByText('That did not work. Try again.')).toBeNull()
})

// The result must land in the cache of shop, although site is on screen. A button named Back, and
// not Up, shows that site is still at its top level.
test('an expansion that ends after a switch of workspace is kept for its own, and moves nothing', async () => {
  const { finish } = await startExpanding()
  await press('site')
  finish()
  await waitFor(() => expect(queryClient.getQueryData(qkPult.map('n', 'shop'))).toEqual(expanded))
  await untilCalm()
  await button('pages')
  await button('Back')
})

// The answer arrives after the sign-in of someone else, and must not be written into the cache
// that person now uses.
test('an expansion does not reach the next person', async () => {
  const { drawn, finish } = await startExpanding()
  drawn.unmount()
  signInAs({ email: 'boris@example.com' })
  finish()
  await untilCalm()
  expect(queryClient.getQueryData(qkPult.map('n', 'shop'))).toBeUndefined()
})

// The two answers to the import are given in turn, first the failure and then the map, so the same
// button is pressed twice.
test('a map that is not built is offered, also again after a failure', async () => {
  fakeService.on('/shop/map', { body: mapOf([]) })
  fakeService.on('POST /shop/import', { status: 500 }, { body: expanded })
  draw(<LiveCanvas nodeId="n" />)
  await press('Build the map')
  await screen.findByText('That did not work. Try again.')
  screen.getByText('3/10 mapped')
  expect(screen.queryByText('What it does')).toBeNull()
  await press('Build the map')
  await button('till')
  expect(screen.getByRole('button', { name: 'How it is laid out' })).toBeSelected()
})

test('a failed list is asked again, and an empty one says so', async () => {
  fakeService.on('/workspaces', { status: 403 }, { body: [] })
  draw(<LiveCanvas nodeId="n" />)
  await press('Retry')
  await screen.findByText(/^No workspaces on this machine yet/)
})

// The node p229 is used twice and comes first; the others keep their order, so p100 to p218 fill
// the remaining 119 places. The ten from p219 to p228 are hidden, and the edge from p228 goes with
// them, which leaves one path.
test('a level keeps its 120 most used cards and the edges between them', () => {
  const nodes = Array.from({ length: 130 }, (_, n) => pkg(`p${100 + n}`))
  const map = mapOf(
    nodes,
    ['p100', 'p228'].map((from) => ({ from, to: 'p229', kind: 'uses' })),
  )
  const { cards, hidden, edges } = levelView(map, importMapToCanvas(map), '')
  expect([cards.length, hidden, cards[0]?.title, cards.at(-1)?.title]).toEqual([120, 10, 'p229', 'p218'])
  expect(edges.match(/M/g)).toHaveLength(1)
})

// The scale is the tighter of the two fits, held between 0.25 and 1. A width of 768 gives 384/768
// = 0.5, a height of 1200 gives 600/1200 = 0.5, and a width of 9000 stops at 0.25.
test.each([
  [100, 100, 1],
  [768, 100, 0.5],
  [100, 1200, 0.5],
  [9000, 100, 0.25],
])('a world of %i by %i is fitted at %f', (w, h, scale) => {
  expect(fitted({ w, h }, { width: 400, height: 800 }, 20)).toEqual({ tx: 8, ty: 128, scale })
})
