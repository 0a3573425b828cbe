import type { Transport } from '../bridge'
import { encoded } from '../http'
import { fieldsOf } from '../json'
import { peer } from '../peer'
import { asSent, block, filled, maybe, or, rows, text } from '../read'
import { Refusal } from '../refusal'

// What runs on a machine, and where a terminal can be opened there.

export type StopAnswer = { ok: true } | { ok: false; message: string }

/** Never fails: a refusal comes back as its words. */
export async function stopRunnerProcess(
  base: string,
  token: string,
  pid: number,
  force = false,
  transport?: Transport,
): Promise<StopAnswer> {
  try {
    const runner = peer({ base, token, transport })
    const { ok, status, message } = await runner.answer('POST', '/computes/stop', { body: { pid, force } })
    if (ok) return { ok }
    const usual = status === 404 ? 'this engine has no stop door yet' : `the engine refused (${status})`
    return { ok, message: message || usual }
  } catch (failure) {
    return { ok: false, message: text(fieldsOf(failure).message) ?? String(failure) }
  }
}

const fetchAsSent = (path: string) => (base: string, token: string, transport?: Transport) =>
  peer({ base, token, transport })
    .json('GET', path, { read: asSent<unknown> })
    .catch(() => null)

/** The runner's processes and its load; null when it does not tell them. */
export const fetchRunnerComputes = fetchAsSent('/computes')
export const fetchRunnerStats = fetchAsSent('/stats')

/** Opens the machine's home folder as a workspace; null on a runner that cannot. */
export async function openHomeWorkspace(base: string, token: string, transport?: Transport) {
  const home = await peer({ base, token, transport }).json('POST', '/workspaces/home', {
    read: block({ id: maybe(filled), path: or(text, '') }),
    on: { 404: () => null, 405: () => null },
    refused: (answer) => new Refusal(`the machine answered ${answer.status}`, answer),
  })
  if (!home) return null
  if (!home.id) throw new Error('the machine answered without a folder id')
  return { id: home.id, path: home.path }
}

/** The shells that a runner knows, and those that it could not read. Fails as the client does. */
export async function listShells(client: { call(path: string): Promise<unknown> }, ws?: string) {
  const { shells, broken } = fieldsOf(await client.call(ws ? encoded`/shells?ws=${ws}` : '/shells'))
  const entries = rows(asSent<unknown>)
  return { shells: entries(shells), broken: entries(broken) }
}
