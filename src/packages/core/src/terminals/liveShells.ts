import type { Transport } from '../bridge'
import { encoded } from '../http'
import { peer } from '../peer'
import { field, filled, flag, maybe, or, type Read, record, rows, text } from '../read'
import { Refusal } from '../refusal'
import { cleanPreview } from './preview'

/** A live terminal of a workspace; the runner may send more fields. */
const liveShell = record(
  {
    sid: filled,
    /** "shell", "claude" or "codex". */
    cmd: or(text, 'shell'),
    attached: maybe(flag),
    busy: maybe(flag),
    /** Time of the last output, as an ISO text. */
    lastOutput: maybe(text),
    /** The last output as one readable line. */
    preview: maybe(cleanPreview),
  },
  { keepRest: true },
)
export type LiveShell = Read<typeof liveShell>

export const listLiveShells = (base: string, workspace: string, token: string, transport?: Transport) =>
  peer({ base, token, transport }).json('GET', encoded`/workspaces/${workspace}/terms`, {
    read: field('sessions', rows(liveShell)),
    refused: (answer) => new Refusal(`live shells: ${answer.status}`, answer),
  })

/** Closes a live terminal; true also when it was gone already. Never fails. */
export const closeLiveShell = (
  base: string,
  workspace: string,
  sid: string,
  token: string,
  transport?: Transport,
): Promise<boolean> =>
  peer({ base, token, transport })
    .tell('DELETE', encoded`/workspaces/${workspace}/terms/${sid}`, { accept: [404] })
    .then(
      () => true,
      () => false,
    )
