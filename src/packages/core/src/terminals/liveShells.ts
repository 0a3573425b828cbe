import { bridgedFetch, type Transport } from '../bridge'
import { baseOf, bearer } from '../http'
import { fieldsOf, listOf, withoutGaps } from '../json'
import { cleanPreview } from './preview'

/** A live terminal of a workspace; the runner may send more fields. */
export interface LiveShell {
  sid: string
  /** "shell", "claude" or "codex". */
  cmd: string
  attached?: boolean
  busy?: boolean
  /** Time of the last output, as an ISO text. */
  lastOutput?: string
  /** The last output as one readable line. */
  preview?: string
}

const termsDoor = (base: string, workspace: string) =>
  `${baseOf(base)}/workspaces/${encodeURIComponent(workspace)}/terms`

export async function listLiveShells(
  base: string,
  workspace: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<LiveShell[]> {
  const response = await transport(termsDoor(base, workspace), { headers: bearer(token) })
  if (!response.ok) throw new Error(`live shells: ${response.status}`)
  const shells = listOf<LiveShell>(fieldsOf(await response.json()).sessions)
  return shells.map((shell) => withoutGaps({ ...shell, preview: cleanPreview(shell.preview) }))
}

/** Closes a live terminal; true also when it was gone already. Never fails. */
export async function closeLiveShell(
  base: string,
  workspace: string,
  sid: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<boolean> {
  const address = `${termsDoor(base, workspace)}/${encodeURIComponent(sid)}`
  try {
    const response = await transport(address, { method: 'DELETE', headers: bearer(token) })
    return response.ok || response.status === 404
  } catch {
    return false
  }
}
