/*
 * Turns calls of the app into messages to the sandbox page and matches the page's answers to them
 * by id. A request waits in one map until the page reports ready, is then sent, and leaves the map
 * when it is answered, fails, reaches its limit or the host is dropped. After a crash, what is
 * left in the map is sent again at the next ready. Requests that the page makes for git go the
 * other way, through the relay, and never enter that map.
 */
import { failureText } from '../../failureText'
import { DEFAULT_TIMEOUT_MS, type PocketJob } from '../job'
import type { Files } from '../project/paths'
import { notRun, type PocketRunResult } from '../result'
import type { GitFetch } from './gitRelay'
import {
  type FromPage,
  missing,
  type PocketCaps,
  type PocketRepo,
  parseFromPage,
  type RelayRequest,
  type ToPage,
} from './protocol'

/** A request is sent again after a crash of the page, but only so often: it may be what makes the page crash. */
export const MAX_ATTEMPTS = 2

/** The page ends a run at the job's own limit. This much later the page itself counts as hung. */
const PAGE_GRACE_MS = 20_000

/**
 * Begins each refusal, and is also how run tells a refusal from other failures.
 */
const REFUSAL = 'the pocket sandbox cannot run on this device: '

export interface PocketHostState {
  ready: boolean
  caps: PocketCaps | null
  /** Why the page cannot be used. */
  blocked: string[]
  restarts: number
}

export type CloneProgress = (phase: string, loaded: number, total?: number) => void

/**
 * A request from its creation to its end. The attempts count sendings, not crashes, so one that
 * still waits has 0.
 */
interface PendingRequest {
  message: ToPage
  attempts: number
  settle(answer: FromPage): void
  fail(reason: string): void
  progress?: CloneProgress
  /** Runs from the request on, and starts again each time that it is sent. */
  limit?: { ms: number; reached(): void }
  timer?: ReturnType<typeof setTimeout>
}

const wrongAnswer = ({ type }: FromPage) => `the sandbox page answered with "${type}"`

/** The app's side of the sandbox page. Its owner hands it every text and every death of the page. */
export class PocketHost {
  private counter = 0
  private readonly pending = new Map<string, PendingRequest>()
  private state: PocketHostState = { ready: false, caps: null, blocked: [], restarts: 0 }
  private readonly listeners = new Set<(state: PocketHostState) => void>()
  /**
   * Carries text alone, so each message is turned into JSON first.
   */
  private readonly send: (text: string) => void
  private readonly gitFetch?: GitFetch
  private isDropped = false

  constructor(send: (text: string) => void, gitFetch?: GitFetch) {
    this.send = send
    this.gitFetch = gitFetch
  }

  get snapshot(): PocketHostState {
    return this.state
  }

  get inFlight(): number {
    return this.pending.size
  }

  /**
   * An arrow property, so it can be handed on without its object. The returned function ends the
   * subscription.
   */
  subscribe = (listener: (state: PocketHostState) => void): (() => void) => {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  /** Never rejects. */
  runCode(code: string, job: PocketJob): Promise<PocketRunResult> {
    return this.run({ type: 'run', id: this.nextId('r'), code, job }, job)
  }

  /** Never rejects. */
  runFiles(files: Files, job: PocketJob): Promise<PocketRunResult> {
    return this.run({ type: 'build-run', id: this.nextId('b'), files, job }, job)
  }

  /**
   * Rejects with the page's own error, with a refusal, or when the answer holds no repo. It has no
   * time limit, unlike a run.
   */
  async clone(url: string, entry: string, progress?: CloneProgress): Promise<PocketRepo> {
    const answer = await this.ask({ type: 'clone', id: this.nextId('c'), url, entry }, progress)
    if ('repo' in answer) return answer.repo
    throw new Error(wrongAnswer(answer))
  }

  async open(path: string): Promise<{ text: string; fetched: boolean }> {
    const answer = await this.ask({ type: 'open', id: this.nextId('o'), path })
    if ('text' in answer) return { text: answer.text, fetched: answer.fetched }
    throw new Error(wrongAnswer(answer))
  }

  /**
   * Text that does not parse as a message is ignored. So is an answer whose id is no longer
   * pending, for example one that comes after the limit.
   */
  receive(text: string): void {
    const message = parseFromPage(text)
    if (!message) return
    if (message.type === 'ready') this.becameReady(message.caps)
    else if (message.type === 'http') void this.relay(message.id, message.req)
    else if (message.type === 'progress')
      this.pending.get(message.id)?.progress?.(message.phase, message.loaded, message.total)
    else this.take(message.id)?.settle(message)
  }

  /**
   * Requests with attempts left stay in the map, and a running limit keeps counting, so a run ends
   * even if the page never comes back.
   */
  crashed(): void {
    this.change({ ready: false, restarts: this.state.restarts + 1 })
    for (const [id, { attempts }] of [...this.pending]) {
      if (attempts < MAX_ATTEMPTS) continue
      this.take(id)?.fail(
        `the sandbox page crashed ${attempts} times while running this; run it on a computer`,
      )
    }
  }

  /** For the owner, when the page goes for good: nothing more is sent or answered, and no timer is left. */
  drop(): void {
    this.isDropped = true
    // Taking a request without settling it clears its timer and leaves its promise pending.
    for (const id of [...this.pending.keys()]) this.take(id)
  }

  private nextId(letter: string): string {
    this.counter += 1
    return `${letter}${this.counter}`
  }

  /**
   * Every outcome resolves, failures as a result that was not run, which is how the public run
   * methods keep from rejecting.
   */
  private run(message: ToPage, job: PocketJob): Promise<PocketRunResult> {
    return new Promise((resolve) => {
      // A job with a timeoutMs of 5,000 gets 25,000 ms here, so the page's own limit comes first
      // and its answer has time to arrive.
      const ms = (job.timeoutMs ?? DEFAULT_TIMEOUT_MS) + PAGE_GRACE_MS
      const end = (kind: string, reason: string) => resolve(notRun({ kind, message: reason }))
      // A device that cannot run the sandbox gives "unsupported"; a crash or a wrong answer gives
      // "exception".
      const fail = (reason: string) => end(reason.startsWith(REFUSAL) ? 'unsupported' : 'exception', reason)
      this.request({
        message,
        attempts: 0,
        settle: (answer) => (answer.type === 'result' ? resolve(answer.result) : fail(wrongAnswer(answer))),
        fail,
        limit: { ms, reached: () => end('timeout', `the sandbox page gave no answer within ${ms} ms`) },
      })
    })
  }

  private ask(message: ToPage, progress?: CloneProgress): Promise<FromPage> {
    return new Promise((resolve, reject) => {
      const fail = (reason: string) => reject(new Error(reason))
      // The presence of the key decides, whatever the text of the error.
      const settle = (answer: FromPage) => ('error' in answer ? fail(answer.error) : resolve(answer))
      this.request({ message, attempts: 0, settle, fail, progress })
    })
  }

  private request(request: PendingRequest): void {
    if (this.isDropped) return
    // A page known to be unusable refuses at once, so the request never enters the map.
    if (this.state.blocked.length > 0) {
      request.fail(this.refusal())
      return
    }
    this.pending.set(request.message.id, request)
    // Before the page is ready only the clock starts; becameReady does the sending.
    if (this.state.ready) this.transmit(request)
    else this.startLimit(request)
  }

  private transmit(request: PendingRequest): void {
    // Counted before sending, so a crash during the work finds this attempt included.
    request.attempts += 1
    this.startLimit(request)
    this.send(JSON.stringify(request.message))
  }

  private startLimit(request: PendingRequest): void {
    // A resent request gets its full time again, and the old timer must not end it early.
    clearTimeout(request.timer)
    if (request.limit)
      request.timer = setTimeout(() => this.take(request.message.id)?.limit?.reached(), request.limit.ms)
  }

  /**
   * The one way out of the map. Since it also clears the timer, whichever of answer, crash or
   * limit comes first settles the request, and the others find nothing.
   */
  private take(id: string): PendingRequest | undefined {
    const request = this.pending.get(id)
    this.pending.delete(id)
    clearTimeout(request?.timer)
    return request
  }

  private refusal(): string {
    return REFUSAL + this.state.blocked.join('; ')
  }

  private becameReady(caps: PocketCaps): void {
    const blocked = missing(caps)
    // Copied before the listeners run: a request that one of them makes is sent at once, and must not go twice.
    const waiting = [...this.pending]
    // The state changes before the waiting requests are handled, because refusal reads the reasons
    // from it.
    this.change({ ready: blocked.length === 0, caps, blocked })
    for (const [id, request] of waiting) {
      if (blocked.length > 0) this.take(id)?.fail(this.refusal())
      else this.transmit(request)
    }
  }

  private async relay(id: string, req: RelayRequest): Promise<void> {
    let answer: ToPage
    try {
      // Thrown inside the try, so that the page gets an error as its answer and is not left
      // waiting.
      if (!this.gitFetch) throw new Error('this host has no network for git')
      answer = { type: 'http-result', id, res: await this.gitFetch(req) }
    } catch (failure) {
      answer = { type: 'http-result', id, error: failureText(failure) }
    }
    // The host may have been dropped while the relay was working.
    if (!this.isDropped) this.send(JSON.stringify(answer))
  }

  private change(change: Partial<PocketHostState>): void {
    // A new object each time, so a snapshot taken earlier keeps its values.
    this.state = { ...this.state, ...change }
    // The copy keeps a listener that is added during this round from being called in it.
    for (const listener of [...this.listeners]) listener(this.state)
  }
}
