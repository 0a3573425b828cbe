/*
 * Draws the machine hooks on a demo port with some operations replaced, and checks what they ask,
 * in which order, and what they make stale. The hooks fetch the port through getDataPort, so
 * serve() has to run before they are drawn. Results are read from the hooks, from the shared
 * queryClient and from the node store. Several tests hold an answer back or refuse it, to see what
 * the hooks do in between.
 */
import { act, waitFor } from '@testing-library/react-native'
import { NodeRelayError } from '../service/failure'
import { drawHook } from '../testing/draw'
import { createFixtureAdapter } from './demo/demoAdapter'
import { useNodeStore } from './nodeStore'
import { getDataPort, setDataPort } from './port/currentPort'
import type { DataPort } from './port/dataPort'
import {
  useApproveNode,
  useDropNodeTask,
  useForgetNode,
  useNodeHealth,
  useNodePlace,
  useNodePresence,
  useNodes,
  useNodeTasks,
  useQueueNodeTask,
  useWakeNode,
} from './portQueries'
import { queryClient } from './queryClient'
import { machineKey, qk } from './queryKeys'
import { useAutoSelectNode } from './useAutoSelectNode'

const machine = { id: 'a', createdAt: 0, online: true }

/** The demo's port with some machine operations replaced. */
function serve(nodes: Partial<DataPort['nodes']>) {
  const port = createFixtureAdapter()
  // Without a key, a new port object counts as other data, so this also empties the query cache
  // and clears the selection. Seed the cache or select a machine only after serve(), or it is
  // lost.
  setDataPort({ ...port, nodes: { ...port.nodes, ...nodes } })
}

test('a screen that shows the machines and their place asks once', async () => {
  const list = jest.fn(async () => ({
    devices: [machine],
    workspace: { id: 'w', name: 'Studio' },
    elsewhere: [],
  }))
  serve({ list })
  const { result } = drawHook(() => ({ nodes: useNodes(), place: useNodePlace() }))
  await waitFor(() => expect(result.current.nodes.data).toEqual([machine]))
  expect(result.current.place.data).toEqual({ workspace: { id: 'w', name: 'Studio' }, elsewhere: [] })
  // Both hooks read the same cached listing and each picks its part of it, so the second one
  // causes no request.
  expect(list).toHaveBeenCalledTimes(1)
})

test('without a machine nothing is asked', () => {
  const ask = jest.fn()
  serve({ health: ask, tasks: ask, presence: ask })
  // null, the empty string and undefined all count as "no machine".
  const { result } = drawHook(() => [useNodeHealth(null), useNodeTasks(''), useNodePresence(undefined)])
  expect(result.current.map(({ fetchStatus, data }) => [fetchStatus, data])).toEqual(
    Array(3).fill(['idle', undefined]),
  )
  expect(ask).not.toHaveBeenCalled()
})

test('approving a machine makes everything known of it stale; a refused wake touches nothing', async () => {
  const failure = new NodeRelayError('wake_no_peer', 409)
  serve({
    approve: async (id) => ({ id, status: 'approved' }),
    wake: () => Promise.reject(failure),
  })
  // The last key is made up: it shows that whatever is filed beneath machineKey('a') goes stale,
  // not just the queries that have a hook.
  const touched = [qk.nodes, qk.nodeHealth('a'), [...machineKey('a'), 'runs']]
  const untouched = [...machineKey('b'), 'runs']
  // No hook watches these entries, so making them stale starts no new request, and the mark stays
  // there to be read.
  for (const key of [...touched, untouched]) queryClient.setQueryData(key, 'known')
  const isStale = (key: string[]) => queryClient.getQueryState(key)?.isInvalidated

  const { result } = drawHook(() => ({ approve: useApproveNode(), wake: useWakeNode() }))
  // The rejection is swallowed here only so that act() can finish; the hook must still report it,
  // which the next line waits for.
  await act(() => result.current.wake.mutateAsync('a').catch(() => {}))
  await waitFor(() => expect(result.current.wake.error).toBe(failure))
  expect(touched.map(isStale)).toEqual([false, false, false])
  await act(() => result.current.approve.mutateAsync('a'))
  expect(touched.map(isStale)).toEqual([true, true, true])
  expect(isStale(untouched)).toBe(false)
})

test('a machine is being forgotten until the list no longer has it, and does not ask for itself before', async () => {
  let answer = (_: { devices: (typeof machine)[]; elsewhere: [] }) => {}
  // Each call stays open and puts its own resolver into answer, so the test decides when a listing
  // arrives. After a second call, answer() belongs to that one.
  const list = jest.fn(() => new Promise<Parameters<typeof answer>[0]>((resolve) => (answer = resolve)))
  const tasks = jest.fn(async () => [])
  serve({ list, tasks, forget: async () => {} })
  const { result } = drawHook(() => ({
    shown: useNodes(),
    tasks: useNodeTasks('a'),
    forget: useForgetNode(),
  }))
  await act(async () => answer({ devices: [machine], elsewhere: [] }))
  await waitFor(() => expect(result.current.tasks.isSuccess).toBe(true))

  act(() => result.current.forget.mutate('a'))
  await waitFor(() => expect(list).toHaveBeenCalledTimes(2))
  // forget itself has long succeeded. The change stays pending because it waits for the new
  // listing; otherwise the row would look normal again while the machine is still shown.
  expect(result.current.forget.isPending).toBe(true)
  // The one call is from the first drawing: the tasks of a machine that is about to vanish are not
  // asked for again.
  expect(tasks).toHaveBeenCalledTimes(1)
  await act(async () => answer({ devices: [], elsewhere: [] }))
  await waitFor(() => expect(result.current.forget.isSuccess).toBe(true))
  expect(result.current.shown.data).toEqual([])
})

test('a machine is selected when the selected one is gone', async () => {
  // The sleeping machine comes first, so taking simply the first of the list would fail this test.
  const listed = [{ ...machine, id: 'sleeping', online: false }, machine]
  serve({ list: async () => ({ devices: listed, elsewhere: [] }) })
  useNodeStore.getState().select('gone')
  const { result } = drawHook(() => useAutoSelectNode())
  expect(result.current).toMatchObject({ node: null, nodes: [] })
  await waitFor(() => expect(result.current.node).toEqual(machine))
  expect(useNodeStore.getState().selectedNodeId).toBe('a')

  // The spy goes on the port that is serving now, after serve() has put it in place.
  const setSettings = jest.spyOn(getDataPort().nodes, 'setSettings')
  await act(async () => result.current.select('sleeping'))
  expect(result.current.node?.id).toBe('sleeping')
  expect(setSettings).toHaveBeenCalledWith({ preferredNodeId: 'sleeping' })
})

// The drop request fails without an answer, so the task list decides: "cancelled" means that it
// got through, "queued" that it did not.
test.each([
  ['cancelled', 'success'],
  ['queued', 'error'],
] as const)('a queued task that is %s after its dropping got no answer: %s', async (status, outcome) => {
  const task = { id: 't', method: 'POST', path: '/runs', note: '', createdAt: 0, status }
  serve({
    dropTask: () => Promise.reject(new TypeError('Network request failed')),
    tasks: async () => [task],
  })
  const { result } = drawHook(() => useDropNodeTask('a'))
  act(() => result.current.mutate('t'))
  await waitFor(() => expect(result.current.status).toBe(outcome))
})

test('a task is left at once where the queue is shown, and is not taken for an equal one in it', async () => {
  const calls: string[] = []
  const request = { method: 'POST', path: '/runs', note: 'Tidy up', body: '{}' }
  serve({
    tasks: async () => {
      calls.push('list')
      // The same note and path as the request, but on the list before the task was left, so it is
      // no proof that the new one arrived.
      return [{ ...request, id: 't', createdAt: 0, status: 'queued' }]
    },
    queueTask: () => {
      calls.push('leave')
      return Promise.reject(new TypeError('Network request failed'))
    },
  })
  const { result } = drawHook(() => ({ shown: useNodeTasks('b'), queue: useQueueNodeTask('b') }))
  await waitFor(() => expect(result.current.shown.data).toHaveLength(1))
  act(() => result.current.queue.mutate(request))
  await waitFor(() => expect(result.current.queue.error?.name).toBe('NoAnswer'))
  // The first "list" fills the screen. "leave" follows directly, since the shown list already
  // tells what was there before; the next "list" looks for the task after the lost answer.
  expect(calls.slice(0, 3)).toEqual(['list', 'leave', 'list'])
})
