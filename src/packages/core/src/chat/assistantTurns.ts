import type { Transport } from '../bridge'
import { encoded } from '../http'
import type { Fields } from '../json'
import { type Answer, peer } from '../peer'
import { record, text } from '../read'
import { Refusal, type RefusalFacts } from '../refusal'
import { bodyEvents } from '../streams/bodyStream'
import { type Billing, billingHeaders, type Via, viaOf } from './modelKeys'

export { viaOf }

const ABSENCES = {
  not_deployed: 'the assistant is not deployed here',
  unconfigured: 'the assistant has no model key on this deployment',
  unreachable: 'the assistant did not answer — check the API base in Settings',
}

export class AssistantUnavailable extends Refusal {
  override name = 'AssistantUnavailable'
  constructor(
    readonly absence: keyof typeof ABSENCES,
    message?: string,
    answer?: RefusalFacts,
  ) {
    super(message || ABSENCES[absence], answer)
  }
}

export class TurnGone extends Refusal {
  override name = 'TurnGone'
  constructor(message = 'this turn is no longer held', answer?: RefusalFacts) {
    super(message, answer)
  }
}

/** The last event of a turn has the type "done". */
export type AssistantEvent = Fields & { type: string }

/** A turn that the service holds, and how many of its frames have been read. */
export interface HeldTurn {
  id: string
  frames: number
}

interface ServiceOptions {
  base?: string
  token?: string
  fetchImpl?: Transport
}

interface ReadOptions extends ServiceOptions {
  signal?: AbortSignal
  /** Counts an event only once its consumer asks for the next, so that resuming loses none. */
  onProgress?(frames: number): void
}

export interface StreamOptions extends ReadOptions, Billing {
  request: object
  /** Has the service hold the turn, so that it can be resumed and stopped. */
  hold?: boolean
  onVia?(via: Via): void
  onTurn?(id: string): void
}

const AS_STREAM = { accept: 'text/event-stream' }
const assistantEvent = record({ type: text }, { keepRest: true })

const service = ({ base = '', token, fetchImpl }: ServiceOptions) =>
  peer({
    base,
    token,
    transport: fetchImpl,
    credentials: 'include',
    unreachable: () => new AssistantUnavailable('unreachable'),
  })

const absenceOf = (code: string) =>
  code === 'assistant_unconfigured' || code === 'llm_unconfigured' ? 'unconfigured' : 'not_deployed'

function streamRefusal(answer: Answer): Refusal {
  const { status, statusText } = answer
  return status === 503 || status === 404
    ? new AssistantUnavailable(absenceOf(answer.code), answer.message, answer)
    : new Refusal(answer.said || `assistant ${status} ${statusText}`, answer)
}

function resumeRefusal(answer: Answer): Refusal {
  if (answer.status === 404) return new TurnGone(undefined, answer)
  if (answer.status === 503) return new TurnGone('this deployment no longer holds turns', answer)
  return new Refusal(`turn ${answer.status} ${answer.statusText}`, answer)
}

function streamOf({ body }: Response): ReadableStream<Uint8Array> {
  if (!body) throw new AssistantUnavailable('unreachable', 'the assistant answered without a stream')
  return body
}

async function* readEvents(body: ReadableStream<Uint8Array>, from: number, { onProgress }: ReadOptions) {
  let frames = from
  for await (const sent of bodyEvents(body)) {
    // A frame that is no event counts too: the service resumes by its own count.
    frames += 1
    const event = assistantEvent(sent)
    if (event) yield event
    onProgress?.(frames)
    if (event?.type === 'done') return
  }
}

/** Asks for a held turn where one is wanted, and for a plain one where the service holds none. */
async function openTurn(options: StreamOptions): Promise<Response> {
  const { hold, request, signal } = options
  try {
    return await service(options).send('POST', hold ? '/api/assistant/turn' : '/api/assistant/chat', {
      body: request,
      headers: { ...AS_STREAM, ...billingHeaders(options) },
      signal,
      refused: streamRefusal,
    })
  } catch (failure) {
    if (!(hold && failure instanceof AssistantUnavailable && failure.code === 'turn_unsupported'))
      throw failure
    return openTurn({ ...options, hold: false })
  }
}

/** The events of one turn of the cloud assistant. */
export async function* streamAssistant(options: StreamOptions): AsyncGenerator<AssistantEvent> {
  const response = await openTurn(options)
  const body = streamOf(response)
  const via = viaOf(response.headers)
  if (via) options.onVia?.(via)
  const turnId = response.headers.get('x-qv-turn-id')
  if (turnId) options.onTurn?.(turnId)
  yield* readEvents(body, 0, options)
}

/** The events of a held turn that follow the frames already read. */
export async function* resumeAssistantTurn(
  options: ReadOptions & { turn: HeldTurn },
): AsyncGenerator<AssistantEvent> {
  const { id, frames } = options.turn
  const response = await service(options).send('GET', encoded`/api/assistant/turn/${id}?from=${frames}`, {
    headers: AS_STREAM,
    signal: options.signal,
    refused: resumeRefusal,
  })
  yield* readEvents(streamOf(response), frames, options)
}

/** True when the turn is stopped or no longer held. Never fails. */
export async function stopAssistantTurn(options: ServiceOptions & { id: string }): Promise<boolean> {
  try {
    await service(options).tell('POST', encoded`/api/assistant/turn/${options.id}/stop`, { accept: [404] })
    return true
  } catch {
    return false
  }
}
