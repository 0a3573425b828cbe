/*
 * Keeps the runs and sessions of played agents in memory and plays them. An order goes to `start`,
 * which picks a dialect and a script, registers the run and hands it to `play`; there the steps
 * become output lines, edits in a scratch worktree and transcript items. Readers look at the live
 * objects in the two maps and wait on `changed`, which a change to any of them wakes. The maps are
 * never emptied here, and `close` is what stops the runs and deletes the worktrees.
 */
import { randomUUID } from 'node:crypto'
import { EventEmitter, once } from 'node:events'
import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { RunRecord, RunScope } from '@corvane/core/agents/runs'
import type { TranscriptItem } from '@corvane/core/agents/threads'
import { HttpError } from '../../http'
import type { Workspace } from '../workspace'
import { type Dialect, dialectOf, type Entry, entriesOf } from './dialects'
import { Scratch } from './scratch'
import { answerScript, proposeScript, type Script, taskScript } from './script'

export interface Run {
  record: RunRecord
  lines: string[]
  /**
   * Shared by a run and those that continue it; null for a run in place, which edits nothing.
   */
  scratch: Scratch | null
  stop: AbortController
  /**
   * Resolves when the play is over, also after a failure or a cancel; the outcome stands in
   * `record.status`.
   */
  ended: Promise<void>
}

/** A conversation of an agent in a workspace. */
export interface Session {
  id: string
  workspace: Workspace
  title: string
  agent: string
  model?: string
  items: TranscriptItem[]
  /** Open in a terminal, where no turn can be sent. */
  live: boolean
  asking: boolean
  turn: Run | null
}

export interface RunOrder {
  repoId: string
  scope: RunScope
  driver: string
  isolation: string
  continue?: string
  node?: RunRecord['node']
}

interface Staging {
  session?: Session
  /** How long ago the run began. What happened since is played at once, up to the end or to a step that lingers. */
  agoMs?: number
}

/**
 * A streamed piece waits a twentieth of a step: 55 ms at the usual 1100.
 */
const PIECES_A_STEP = 20
const LINGER_MS = 30 * 60_000

export const isActive = ({ record }: Run) => record.status === 'queued' || record.status === 'running'

/** The agents of one machine. They are played: each follows a script, in the output format of the real tool. */
export class Agents {
  readonly runs = new Map<string, Run>()
  readonly sessions = new Map<string, Session>()
  /** The pause before each line. */
  stepMs = 1100
  /**
   * Zero lifts Node's limit on listeners, beyond which it warns: every waiting call of `changed`
   * adds one.
   */
  private readonly changes = new EventEmitter().setMaxListeners(0)
  private top: string | null = null

  constructor(
    private readonly now: () => number,
    private readonly example: string | undefined,
  ) {}

  run(id = ''): Run {
    const run = this.runs.get(id)
    if (!run) throw new HttpError(404, 'run_not_found', 'This machine has no such run.')
    return run
  }

  /** Settles at the next change to any run or session. */
  changed = (signal: AbortSignal): Promise<unknown> => once(this.changes, 'change', { signal })

  start(order: RunOrder, { session, agoMs = 0 }: Staging = {}): Run {
    const { repoId, scope, driver, isolation, node } = order
    const dialect = dialectOf(driver)
    if (!dialect) throw new HttpError(400, 'bad_request', `unknown driver "${driver}"`)
    const parent = order.continue ? this.run(order.continue) : null
    // Runs of one chain write to the same worktree, so only one may be active. Nothing is awaited
    // between this check and `runs.set`, so two orders cannot both pass it.
    if (
      parent?.scratch &&
      [...this.runs.values()].some((one) => one.scratch === parent.scratch && isActive(one))
    ) {
      throw new HttpError(409, 'worktree_busy', 'An agent still works in this worktree.')
    }
    const id = `run-${randomUUID().slice(0, 8)}`
    const scratch = isolation === 'inplace' ? null : (parent?.scratch ?? this.newScratch(id))
    const createdAt = this.time(agoMs)
    const record: RunRecord = {
      ...{ id, status: 'running', repoId, scope, driver, isolation, node, createdAt, updatedAt: createdAt },
      ...(scratch && { branch: scratch.branch, worktreePath: scratch.folder }),
      ...(parent && { continues: parent.record.id }),
    }
    const run: Run = { record, lines: [], scratch, stop: new AbortController(), ended: Promise.resolve() }
    // A worktree means a task, even without a parent. In place, block ids ask for a proposal, and
    // anything else for an answer.
    const script = scratch
      ? taskScript(scope.instruction, parent !== null)
      : scope.blockIds
        ? proposeScript(scope)
        : answerScript(scope.instruction)
    this.runs.set(id, run)
    if (session) {
      Object.assign(session, { turn: run, asking: false })
      this.write(session, [{ kind: 'user', text: scope.instruction }], agoMs)
    }
    // This comes last because a staged run without edits or lingering plays to its end within this
    // very call. A `turn` set after it would never be cleared.
    run.ended = this.play(run, script, dialect, { session, agoMs })
    return run
  }

  /**
   * An abort is noticed at the next pause, so an edit under way is finished first. A run that has
   * already ended keeps its status.
   */
  async cancel(run: Run): Promise<void> {
    run.stop.abort()
    await run.ended
  }

  openSession(fields: Pick<Session, 'workspace' | 'title'> & Partial<Session>): Session {
    const fresh = { id: randomUUID(), agent: 'claude', items: [], live: false, asking: false, turn: null }
    const session: Session = { ...fresh, ...fields }
    this.sessions.set(session.id, session)
    return session
  }

  write({ items }: Session, entries: Entry[], agoMs = 0): void {
    // Numbers start at 1 and have no gaps, so the last `seq` is also the number of items.
    for (const entry of entries) items.push({ ...entry, seq: items.length + 1, at: this.time(agoMs) })
    this.changes.emit('change')
  }

  async close(): Promise<void> {
    // The runs must have ended before the folder goes, or an edit could still be writing into it.
    await Promise.all([...this.runs.values()].map((run) => this.cancel(run)))
    if (this.top) await rm(this.top, { recursive: true, force: true })
  }

  private async play(run: Run, { steps, asks }: Script, dialect: Dialect, { session, agoMs }: Staging) {
    const { record, scratch, stop } = run
    // Rejects when the run is stopped, which leads to the `catch` below. With `ref: false` a
    // waiting agent does not keep the process alive.
    const pause = (ms: number) => sleep(ms, null, { signal: stop.signal, ref: false })
    const print = (event: unknown) => {
      run.lines.push(JSON.stringify(event))
      record.updatedAt = this.time(agoMs)
      this.changes.emit('change')
    }
    try {
      let answer = ''
      for (const [at, step] of steps.entries()) {
        // Here a staged run catches up with the present: from now on it has real pauses and the
        // current time.
        if (step.do === 'linger') {
          agoMs = 0
          await pause(LINGER_MS)
        }
        // What an earlier run of the chain has done is not done again.
        if (step.do === 'edit' && !(await scratch?.edit(step.path, step.before, step.after))) continue
        if (scratch) record.changes = scratch.changes
        for (const { event, piece } of dialect(step, `${record.id}-${at}`)) {
          if (!agoMs) await pause(piece ? this.stepMs / PIECES_A_STEP : this.stepMs)
          print(event)
        }
        // Written before the throw below, so that a failure reaches the transcript too; no dialect
        // prints a line for it.
        if (session) this.write(session, entriesOf(step), agoMs)
        if (step.do === 'say') answer = step.text
        if (step.do === 'fail') throw new Error(step.error)
      }
      if (record.driver.startsWith('claude')) print({ type: 'result', result: answer })
      if (session) session.asking = asks === true
      record.status = 'succeeded'
    } catch (failure) {
      record.status = stop.signal.aborted ? 'cancelled' : 'failed'
      if (!stop.signal.aborted) record.error = (failure as Error).message
    }
    // Cleared however the run ended, and before the event, so that whoever it wakes finds the
    // session free and the status final.
    if (session) session.turn = null
    record.updatedAt = this.time(agoMs)
    this.changes.emit('change')
  }

  private newScratch(name: string): Scratch {
    // Beside the example, so that it goes with it however the hub ends.
    this.top ??= mkdtempSync(`${this.example ?? join(tmpdir(), 'corvane')}-agent-`)
    return new Scratch(join(this.top, name), `agent/${name}`, this.example)
  }

  private time = (agoMs = 0) => new Date(this.now() - agoMs).toISOString()
}
