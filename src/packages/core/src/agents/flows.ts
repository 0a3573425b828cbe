/*
 * Sends flow and agent operations over a client that the caller passes in, so nothing here is kept
 * between calls. A path is built first, `within` adds the workspace to its query, and the client
 * makes the call. Listings are cut down to their rows, while the other answers go back as the
 * client gave them. Following a run takes another way: its address goes to an event source, and
 * the events become states for a callback.
 */
import { encoded } from '../http'
import { type Fields, fieldsOf } from '../json'
import { asSent, block, fields, readJson, rows } from '../read'
import { type FleetSource, openEventSource, type RunStreamClass, unwrapSseData } from './runs'

type Client = Pick<FleetSource, 'call' | 'streamUrlFor'>

export interface FlowRunState extends Fields {
  status: string
  steps: unknown[]
}

const entries = rows(asSent<unknown>)

/**
 * The workspace joins an existing query with `&`: `/flows/file?name=a` in `w` becomes
 * `/flows/file?name=a&ws=w`. An empty workspace counts as none.
 */
const within = (path: string, ws?: string) =>
  ws ? path + (path.includes('?') ? '&' : '?') + encoded`ws=${ws}` : path

const get = (client: Client, path: string, ws?: string) => client.call(within(path, ws))

const post = (client: Client, path: string, ws?: string, body?: object) =>
  client.call(within(path, ws), { method: 'POST', ...(body && { body: JSON.stringify(body) }) })

export const listFlows = async (client: Client, ws?: string) =>
  entries(fieldsOf(await get(client, '/flows', ws)).flows)

/** The agents defined on the machine, and the definitions that the runner could not read. */
export const listAgents = async (client: Client, ws?: string) =>
  block({ agents: entries, broken: entries })(await get(client, '/agents', ws))

export const callAgent = (client: Client, name: string, task: string, ws?: string) =>
  post(client, encoded`/agents/${name}/run`, ws, { task })

export const readFlow = (client: Client, name: string, ws?: string) =>
  get(client, encoded`/flows/file?name=${name}`, ws)

export const writeFlow = (client: Client, flow: object, ws?: string) =>
  client.call(within('/flows/file', ws), { method: 'PUT', body: JSON.stringify(flow) })

/** The one door that takes its workspace in the body. */
export const startFlowRun = (client: Client, name: string, ws?: string) =>
  post(client, '/flows/runs', undefined, ws ? { name, ws } : { name })

export const listFlowRuns = async (client: Client, ws?: string) =>
  entries(fieldsOf(await get(client, '/flows/runs', ws)).runs)

export const readFlowRun = (client: Client, runId: string, ws?: string) =>
  get(client, encoded`/flows/runs/${runId}`, ws)

export const approveFlowRun = (client: Client, runId: string, ws?: string) =>
  post(client, encoded`/flows/runs/${runId}/approve`, ws)

export const answerFlowStep = (client: Client, runId: string, step: string, values: Fields, ws?: string) =>
  post(client, encoded`/flows/runs/${runId}/answer`, ws, { step, values })

export const cancelFlowRun = (client: Client, runId: string, ws?: string) =>
  post(client, encoded`/flows/runs/${runId}/cancel`, ws)

export const flowStreamUrl = (client: Client, runId: string, ws?: string): string =>
  client.streamUrlFor(within(encoded`/flows/runs/${runId}/stream`, ws))

/** Follows a flow run until it ends or the returned function is called. A broken stream just stops. */
export function streamFlowRun(
  client: Client,
  runId: string,
  onState: (state: FlowRunState) => void,
  eventSource?: RunStreamClass,
  ws?: string,
): () => void {
  const stream = openEventSource(flowStreamUrl(client, runId, ws), eventSource)
  // Keeps an event that still arrives after closing away from the callback.
  let isOpen = true
  let last: FlowRunState | null = null

  const close = () => {
    isOpen = false
    stream.close()
  }
  stream.addEventListener('state', ({ data }) => {
    const sent = readJson(String(data), fields)
    if (!sent || !isOpen) return
    // A missing, null or object status becomes an empty string, and 3 becomes `3`, so the callback
    // always gets a string.
    const status = typeof sent.status === 'object' ? '' : String(sent.status ?? '')
    last = { ...sent, status, steps: entries(sent.steps) }
    onState(last)
  })
  stream.addEventListener('done', ({ data }) => {
    const status = unwrapSseData(data)
    // The end brings a status but no steps, so the last state is repeated with it, unless that
    // says nothing new: after `running`, `succeeded` gives one more state. This has to be worked
    // out before `close` clears `isOpen`.
    const final = isOpen && last && status && status !== last.status ? { ...last, status } : null
    close()
    if (final) onState(final)
  })
  // An event source may reconnect by itself after a lost connection, so an error has to close it.
  stream.addEventListener('error', close)
  return close
}
