import type { Transport } from '../bridge'
import { failureText } from '../failureText'
import { baseOf } from '../http'
import { type Answer, type Peer, peer, type RequestOptions } from '../peer'
import { filled } from '../read'
import { Refusal, refusalCode } from '../refusal'
import { detectRunner, HEALTH_TIMEOUT_MS } from './runner'
import {
  GitHubDoorError,
  isDoorMissing,
  machineSetupError,
  PullRequestError,
  RUNNER_TOO_OLD,
  RunnerDoorMissingError,
} from './runnerErrors'

/** A runner whose refusals carry its message or code alone. A failure of the transport is passed on as it is. */
export function runnerPeer(base: string, token: string, transport?: Transport): Peer {
  return peer({
    base,
    token,
    transport,
    refused: (answer) => new Refusal(answer.said || runnerStatus(answer), answer),
  })
}

/** A runner as it is asked about scripts, debugging and QA. Every request names JSON, also one without a body. */
export function toolingPeer(base: string, token: string, transport?: Transport): Peer {
  return peer({
    base,
    token,
    transport,
    headers: { 'content-type': 'application/json' },
    refused: (answer) => new Refusal(answer.said || `runner returned ${answer.status}`, answer),
  })
}

/** A runner whose failures tell everything that it said, or what to check when it said nothing. */
export function workspacePeer(base: string, token: string, transport?: Transport): Peer {
  return peer({
    base,
    token,
    transport,
    unreachable: () =>
      new Error(`runner unreachable at ${baseOf(base)} — is crv-runner up? (Settings → API → Runner URL)`),
    refused: (answer) =>
      machineSetupError(answer) ?? new Refusal(allSaid(answer) || silentWords(answer, ' —'), answer),
  })
}

/** The message for a refusal in which the runner gave none. */
export function runnerStatus({ status, statusText }: Pick<Answer, 'status' | 'statusText'>): string {
  return `runner ${status} ${statusText}`
}

/** Everything that a refusal says: its code and message, each once, and its output below them. */
function allSaid({ code, message, body }: Answer): string {
  const said = [...new Set([code, message])].filter(Boolean).join(': ')
  return [said, filled(body.output)].filter(Boolean).join('\n')
}

function silentWords(answer: Answer, pause: ' —' | ','): string {
  const isToken = answer.status === 401 || answer.status === 403
  return isToken ? `runner rejected the token${pause} check Runner token in Settings` : runnerStatus(answer)
}

/** What `rawCall` gives: a failed status is no error yet. */
export type RunnerAnswer = Answer

/** The message for a refusal that `rawCall` gave. */
export const errText = (answer: RunnerAnswer): string => allSaid(answer) || silentWords(answer, ',')

/** For a door that older runners lack: a 404 then means "update the runner", unless it speaks of the workspace. */
export async function freshDoor<T>(call: Promise<T>): Promise<T> {
  try {
    return await call
  } catch (failure) {
    const said = failureText(failure)
    if (!/\b404\b/.test(said) || /workspace/i.test(said)) throw failure
    throw new Refusal(RUNNER_TOO_OLD, failure instanceof Refusal ? failure : undefined)
  }
}

const pullRefusal = (answer: Answer) =>
  new PullRequestError(answer.code || 'pr_failed', answer.message || runnerStatus(answer), answer)

/** A runner whose every failure is a `PullRequestError`. */
export function pullPeer(base: string, token: string, transport?: Transport, refused = pullRefusal): Peer {
  return peer({
    base,
    token,
    transport,
    unreachable: () => new PullRequestError('offline', `runner unreachable at ${baseOf(base)}`),
    refused,
    unreadable: pullRefusal,
  })
}

/** The ways in which the workspace client asks one runner. They differ in how a failure comes out. */
export function runnerRequests(base: string, token: string, transport?: Transport) {
  const { send: request, json: call, tell, answer } = workspacePeer(base, token, transport)
  const raw = peer({
    base,
    token,
    transport,
    headers: { 'content-type': 'application/json' },
    unreachable: () =>
      new Error(`runner unreachable at ${baseOf(base)}, is crv-runner up? (Settings → API → Runner URL)`),
  })
  const rawCall = raw.answer
  const health = () => detectRunner(base, token, HEALTH_TIMEOUT_MS, transport)

  /** To a browser, an unknown door looks like a runner that is off. If the runner is there, it lacks the door. */
  async function doorCall(method: string, path: string, door: string, options?: RequestOptions) {
    const got = await rawCall(method, path, options).catch(async (failure) => {
      throw (await health()).ok ? new RunnerDoorMissingError(door) : failure
    })
    if (isDoorMissing(got)) throw new RunnerDoorMissingError(door, got)
    return got
  }

  async function githubCall(method: string, path: string, options?: RequestOptions) {
    const got = await rawCall(method, path, options)
    if (got.ok) return got.body
    if (isDoorMissing(got)) throw new GitHubDoorError('runner_too_old', RUNNER_TOO_OLD, got)
    throw new GitHubDoorError(refusalCode(got), got.message || errText(got), got)
  }

  return {
    base: raw.base,
    request,
    call,
    tell,
    answer,
    rawCall,
    doorCall,
    githubCall,
    prCall: pullPeer(base, token, transport).json,
    /** Passes a failure of the transport on, and words a refusal by its status alone. */
    plain: peer({ base, token, transport, refused: (got) => new Refusal(runnerStatus(got), got) }),
    health,
  }
}

export type RunnerRequests = ReturnType<typeof runnerRequests>
