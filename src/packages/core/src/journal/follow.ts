/*
 * Keeps a stream of journal entries open against a runner and reconnects after each break,
 * resuming behind the last place read. A loop makes one attempt at a time, over the bridge if that
 * carries the address and over HTTP otherwise, and both feed their text through the same block
 * reader. The place outlives the attempts, while the connected flag is reset for each one. The
 * outcome of an attempt sets the reported state and the length of the next wait.
 */
import { type StreamBlock, streamBlocks } from '../agents/streamBlocks'
import { openRunnerText, type RunnerTextHandlers, streamsOverBridge, type Transport } from '../bridge'
import { type Query, withQuery } from '../http'
import type { Fields } from '../json'
import { peer } from '../peer'
import { field, readJson, record, text } from '../read'
import { bodyText } from '../streams/bodyStream'

export type FollowState = 'live' | 'waiting' | 'unsupported' | 'stopped'

export type JournalEntry = Fields & { id: string }

export interface JournalBridge {
  carries(base: string): boolean
  open(address: string, handlers: RunnerTextHandlers): () => void
}

export interface FollowOptions {
  /** The place is the position in the stream, which `after` takes to resume there. */
  onEntry(entry: JournalEntry, place: number): void
  /**
   * Called when the state changes, not for each attempt.
   */
  onState?(state: FollowState): void
  onPlace?(place: number): void
  /** Entries were missed. */
  onGap?(reason: string): void
  /**
   * Entries with a falsy value, such as an empty status, are left out of the query.
   */
  filter?: Query
  after?: number
  /** The shortest wait between two attempts. */
  retryMs?: number
  /** The wait after the runner turned out not to stream. */
  recheckMs?: number
  fetchImpl?: Transport
  sleep?(ms: number, signal: AbortSignal): Promise<void>
  bridge?: JournalBridge
}

/** After "final" the runner counts as one that cannot stream. */
type Outcome = 'again' | 'final'

const PATH = '/journal/stream'
const FINAL_STATUSES = [400, 401, 403, 404, 405, 501]
/** The bridge reports no status: a refusal is recognised by a body that holds no event. */
const UNFRAMED_ATTEMPTS_MAX = 3

const journalEntry = record({ id: text }, { keepRest: true })

/**
 * Accepts plain digits up to the largest safe integer, so '00042' gives 42, while 'x' or a missing
 * id gives undefined and the former place stays.
 */
function placeOf({ id = '' }: StreamBlock): number | undefined {
  return /^\d+$/.test(id) && Number.isSafeInteger(Number(id)) ? Number(id) : undefined
}

function sleepUnlessStopped(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const wake = () => {
      clearTimeout(timer)
      signal.removeEventListener('abort', wake)
      resolve()
    }
    // A signal that has already aborted fires no further event, so the timer itself has to end the
    // wait at once.
    const timer = setTimeout(wake, signal.aborted ? 0 : ms)
    signal.addEventListener('abort', wake)
  })
}

/** Follows a runner's journal, through every break, until the returned function is called. */
export function followJournal(base: string, token: string, options: FollowOptions): () => void {
  const { retryMs = 2000, recheckMs = 300_000, sleep = sleepUnlessStopped, fetchImpl } = options
  // A given fetchImpl without a bridge turns the bridge off, so that all requests go through that
  // transport.
  const bridge = options.bridge ?? (fetchImpl ? null : { carries: streamsOverBridge, open: openRunnerText })
  const runner = peer({ base, token, transport: fetchImpl })
  const filter = Object.fromEntries(Object.entries(options.filter ?? {}).filter(([, value]) => value))
  const stop = new AbortController()
  const { signal } = stop

  let place = options.after
  let state: FollowState | null = null
  let isConnected = false
  let unframedAttempts = 0

  function report(next: FollowState): void {
    if (next === state) return
    state = next
    options.onState?.(next)
  }

  function connect(): void {
    isConnected = true
    report('live')
  }

  function readBlock(block: StreamBlock): void {
    // Blocks that were still buffered when the follower was stopped are not handed over.
    if (signal.aborted) return
    // Any complete block proves that the runner streams, even one that holds no readable entry.
    connect()
    const next = placeOf(block) ?? place
    const data = block.data ?? ''
    if (block.event === 'gap') options.onGap?.(readJson(data, field('reason', text)) ?? '')
    else {
      const entry = readJson(data, journalEntry)
      try {
        if (entry) options.onEntry(entry, next ?? 0)
      } catch {
        // An entry that its reader cannot take must not hold up those behind it.
      }
    }
    // The place moves on after the entry was handed over, so onPlace does not announce an entry
    // before its reader has seen it.
    if (next === undefined || next === place) return
    place = next
    options.onPlace?.(next)
  }

  async function overHttp(): Promise<Outcome> {
    const { ok, status, headers, body } = await runner.send('GET', PATH, {
      query: filter,
      headers: {
        accept: 'text/event-stream',
        ...(place !== undefined && { 'last-event-id': String(place) }),
      },
      signal,
      accept: 'any',
    })
    if (!ok || !body || signal.aborted || !headers.get('content-type')?.startsWith('text/event-stream')) {
      body?.cancel().catch(() => {})
      // A success with a body of another type means that there is no stream here, and so do the
      // listed statuses. Others, such as 500, are tried again soon.
      return (ok && body) || FINAL_STATUSES.includes(status) ? 'final' : 'again'
    }
    connect()
    const blocks = streamBlocks(readBlock)
    for await (const piece of bodyText(body, signal)) blocks.push(piece)
    return 'again'
  }

  async function overBridge(carrier: JournalBridge): Promise<Outcome> {
    const blocks = streamBlocks(readBlock)
    let wasFed = false
    let onClose = () => {}
    const closed = new Promise<void>((resolve) => {
      // Kept outside the promise so that both the bridge's close and a stop can end the wait
      // below.
      onClose = resolve
    })
    let close: () => void
    try {
      close = carrier.open(runner.base + withQuery(PATH, { ...filter, after: place }), {
        onText(piece) {
          wasFed ||= piece !== ''
          blocks.push(piece)
        },
        onClose,
      })
    } catch {
      return 'final'
    }
    const abort = () => {
      onClose()
      close()
    }
    // The stop may have come while the bridge was opening, too early for the listener added next.
    if (signal.aborted) abort()
    signal.addEventListener('abort', abort)
    await closed
    signal.removeEventListener('abort', abort)

    if (isConnected) unframedAttempts = 0
    else if (wasFed) unframedAttempts += 1
    if (unframedAttempts < UNFRAMED_ATTEMPTS_MAX) return 'again'
    // Starts the count afresh, so that the attempt after the long wait is not final after a single
    // refusal.
    unframedAttempts = 0
    return 'final'
  }

  const attempt = async () => (bridge?.carries(runner.base) ? overBridge(bridge) : overHttp())

  async function run(): Promise<void> {
    let failures = 0
    while (!signal.aborted) {
      isConnected = false
      // A rejected attempt, such as one made while offline, counts as a break and not as a
      // refusal.
      const isFinal = (await attempt().catch(() => 'again')) === 'final'
      if (signal.aborted) break
      // After a live connection the wait is 2000 ms by default. Attempts that fail in a row give
      // 4000, 8000 and then 16000, where the exponent is capped at 3.
      failures = isFinal || isConnected ? 0 : failures + 1
      report(isFinal ? 'unsupported' : 'waiting')
      await sleep(isFinal ? recheckMs : retryMs * 2 ** Math.min(failures, 3), signal)
    }
    report('stopped')
  }

  void run()
  // This returns at once. 'stopped' is reported later, when the running attempt or sleep has
  // ended.
  return () => stop.abort()
}
