import type { Transport } from '../bridge'
import { baseOf, bearer, joinHeaders, readAnswer, readBody, refusalText } from '../http'
import { type Fields, fieldsOf, textOf } from '../json'
import { machineSetupError } from './runnerErrors'

/** The requests to one runner, on which the clients of its doors are built. */
export interface RunnerCalls {
  /** Gives a successful answer; anything else fails with the runner's own words. */
  request(path: string, init?: RequestInit): Promise<Response>
  /** Like `request`, and gives the parsed JSON; nothing for an answer without content. */
  call<T>(path: string, init?: RequestInit): Promise<T>
}

export function runnerCalls(address: string, token: string, transport: Transport): RunnerCalls {
  const base = baseOf(address)

  async function request(path: string, init: RequestInit = {}): Promise<Response> {
    const headers = joinHeaders(bearer(token), init.headers)
    let response: Response
    try {
      response = await transport(base + path, { ...init, headers })
    } catch {
      throw new Error(`runner unreachable at ${base} — is crv-runner up? (Settings → API → Runner URL)`)
    }
    if (response.ok) return response
    const body = fieldsOf(await readBody(response))
    throw machineSetupError(body) ?? new Error(refusalWords(body) || statusWords(response))
  }

  async function call<T>(path: string, init: RequestInit = {}): Promise<T> {
    const type = init.body ? { 'content-type': 'application/json' } : undefined
    return (await readAnswer(await request(path, { ...init, headers: joinHeaders(type, init.headers) }))) as T
  }

  return { request, call }
}

/** Everything that a refusal says: its error and message, each once, and its output below them. */
function refusalWords({ error, message, output }: Fields): string {
  const said = [...new Set([textOf(error), textOf(message)])].filter(Boolean).join(': ')
  return [said, textOf(output)].filter(Boolean).join('\n')
}

function statusWords({ status, statusText }: Response): string {
  if (status === 401 || status === 403) return 'runner rejected the token — check Runner token in Settings'
  return `runner ${status} ${statusText}`
}

/** Asks a runner for JSON; a refusal fails with the runner's message alone. */
export type RunnerJson = <T>(path: string, init?: RequestInit) => Promise<T>

export function runnerJson(address: string, token: string, transport: Transport): RunnerJson {
  const base = baseOf(address)
  return async <T>(path: string, init: RequestInit = {}) => {
    const response = await transport(base + path, {
      ...init,
      headers: joinHeaders(bearer(token), init.headers),
    })
    if (response.ok) return (await readAnswer(response)) as T
    throw new Error(
      refusalText(await readBody(response)) ?? `runner ${response.status} ${response.statusText}`,
    )
  }
}
