import type { NodeRecord } from '@corvane/core/machines/nodes'
import { createAppAdapter } from '../data/port/appAdapter'
import { setDataPort } from '../data/port/currentPort'
import { DEFAULT_LOCAL_MODEL } from '../models/builtInModels'
import { localModel } from '../models/catalogue'
import { selectLocalModel } from '../models/localLLM'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { fakeModels } from './fakeModels'
import { fakeService } from './fakeService'
import { fakeDocuments, fakeSecureStore } from './fakeStores'

// The places that can answer the chat, played behind the transport and the phone's engine.

const pause = (ms?: number) => new Promise((resolve) => setTimeout(resolve, ms))
const work = () => fakeDocuments.steps + fakeSecureStore.steps + fakeService.sent().length

/** Waits for `ms`, and then until the device and the service have had nothing to do for a while, however long that is. */
export async function settled(ms = 0): Promise<void> {
  await pause(ms)
  for (let quiet = 0; quiet < 5; ) {
    const before = work()
    await pause()
    quiet = work() === before ? quiet + 1 : 0
  }
}

export const installServicePort = () =>
  setDataPort(createAppAdapter({ edgeBaseUrl: APP_BASE_URL, getSession: getSessionContext }))

/** An event stream of these frames; `push` sends more, and it stays open until `end`. */
export function openStream(...frames: string[]) {
  let body: ReadableStreamDefaultController
  const start = (controller: typeof body) => {
    body = controller
  }
  const response = new Response(new ReadableStream({ start }))
  const push = (frame: string) => body.enqueue(new TextEncoder().encode(`${frame}\n\n`))
  frames.forEach(push)
  return { response, push, end: () => body.close() }
}

export const cloudEvent = (event: object) => `data: ${JSON.stringify(event)}`
export const cloudText = (delta: string) => cloudEvent({ type: 'text', delta })

export function cloudSends(...frames: string[]): void {
  fakeService.on(
    'POST /api/assistant/chat',
    () => openStream(...frames, cloudEvent({ type: 'done' })).response,
  )
}

export const READY_TOOL = { installed: true, authenticated: true, authMethod: 'oauth' }

export interface FakeComputer {
  node?: Partial<NodeRecord>
  companion?: object
  /** Null for a runner that does not answer. */
  workspaces?: string[] | null
  /** The frames of the run's event stream, which then ends. */
  run?: string[]
}

export const runLine = (...content: object[]) =>
  `event: line\ndata: ${JSON.stringify({ type: 'assistant', message: { content } })}`
export const runDone = (status: string) => `event: done\ndata: ${status}`

/** The machine "m1": online, with one workspace and Claude Code signed in, unless said otherwise. */
export function computerIs({
  node,
  companion = { agents: { claude: READY_TOOL } },
  workspaces = ['w1'],
  run = [runDone('succeeded')],
}: FakeComputer = {}): void {
  fakeService.on('GET /api/nodes', { body: { devices: [{ id: 'm1', online: true, ...node }] } })
  fakeService.on('/m1/proxy/companion/status', { body: companion })
  fakeService.on(
    '/m1/proxy/workspaces',
    workspaces ? { body: workspaces.map((id) => ({ id })) } : { status: 502 },
  )
  fakeService.on('POST /m1/proxy/runs', { body: { id: 'r1' } })
  fakeService.on('/m1/runs/r1/events', () => {
    const stream = openStream(...run)
    stream.end()
    return stream.response
  })
}

/** Puts the default model on the phone. It writes these tokens, and fails where an error stands among them. */
export async function phoneWrites(...tokens: (string | Error)[]): Promise<void> {
  for (const { name } of localModel(DEFAULT_LOCAL_MODEL).files) fakeModels.files.set(name, { size: 1e10 })
  fakeModels.answer = async (_, onToken) => {
    for (const token of tokens) {
      if (token instanceof Error) throw token
      onToken?.(token)
    }
    return tokens.join('')
  }
  await selectLocalModel(DEFAULT_LOCAL_MODEL)
}
