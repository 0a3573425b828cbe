import type { Transport } from '../bridge'
import { encoded } from '../http'
import { peer, readAnswer } from '../peer'
import { asSent, field, fields, filled, list, mapped, maybe, number, oneOf, record, rows } from '../read'
import { cleanPreview } from './preview'

// What a runner keeps of its terminals. No door here fails: what cannot be had is an empty list or null.

const preview = maybe(cleanPreview)

const endedShell = mapped(
  record({ sid: filled, state: oneOf('ended'), preview }, { keepRest: true }),
  ({ state: _state, ...shell }) => shell,
)

export const fetchEndedShells = (base: string, token: string, transport?: Transport) =>
  peer({ base, token, transport })
    .json('GET', '/terms?closed=1', { read: field('terminals', rows(endedShell)) })
    .catch(() => [])

export const listTermRecords = (base: string, ws: string, token: string, transport?: Transport) =>
  peer({ base, token, transport })
    .json('GET', encoded`/workspaces/${ws}/term-records`, {
      read: field('records', rows(record({ preview }, { keepRest: true }))),
    })
    .catch(() => [])

const termPath = (ws: string, sid: string) => encoded`/workspaces/${ws}/terms/${sid}`

export const fetchTermRecordMeta = (
  base: string,
  ws: string,
  sid: string,
  token: string,
  transport?: Transport,
) =>
  peer({ base, token, transport })
    .json('GET', `${termPath(ws, sid)}/record`, { read: field('record', fields) })
    .catch(() => null)

/** The recorded output of a terminal, as it was written. */
export const fetchTermRecord = (
  base: string,
  ws: string,
  sid: string,
  token: string,
  bytes = 262_144,
  transport?: Transport,
): Promise<Uint8Array | null> =>
  peer({ base, token, transport })
    .send('GET', `${termPath(ws, sid)}/log`, { query: { bytes } })
    .then(async (response) => new Uint8Array(await response.arrayBuffer()))
    .catch(() => null)

type NoImage =
  | 'missing'
  | 'unattached'
  | 'no-conversation'
  | 'not-a-picture'
  | 'heavy'
  | 'refused'
  | 'old-runner'
  | 'unreachable'

export type TermImage = { kind: 'ready'; blob: Blob; source: string } | { kind: NoImage }

/** Why there is no picture, by the error code of the runner, or else by the HTTP status. */
const NO_IMAGE = new Map<string | number, NoImage>([
  ['not_found', 'missing'],
  ['not_attached', 'unattached'],
  ['no_conversation', 'no-conversation'],
  ['not_a_picture', 'not-a-picture'],
  ['too_large', 'heavy'],
  ['forbidden', 'refused'],
  ['zone_sealed', 'refused'],
  ['bad_request', 'refused'],
  ['threads_remote_off', 'refused'],
  [401, 'refused'],
  [403, 'refused'],
  [404, 'old-runner'],
  [405, 'old-runner'],
])

function sourceOf({ headers }: Response): string {
  try {
    return decodeURIComponent(headers.get('x-corvane-image-source') ?? '')
  } catch {
    return ''
  }
}

async function imageOf(response: Response): Promise<TermImage> {
  if (response.ok) return { kind: 'ready', blob: await response.blob(), source: sourceOf(response) }
  const { code, status } = await readAnswer(response)
  return { kind: NO_IMAGE.get(code) ?? NO_IMAGE.get(status) ?? 'unreachable' }
}

/** A picture that a terminal shows, by its number or its path. */
export function fetchTermImage(
  base: string,
  ws: string,
  sid: string,
  which: { n: number } | { path: string },
  token: string,
  transport?: Transport,
): Promise<TermImage> {
  const query = 'n' in which ? `n=${Math.floor(which.n)}` : encoded`path=${which.path}`
  return peer({ base, token, transport })
    .send('GET', `${termPath(ws, sid)}/image?${query}`, { accept: 'any' })
    .then(imageOf)
    .catch(() => ({ kind: 'unreachable' }))
}

/** The records of a `crvcode` session after the given one, and where to go on. */
export const fetchCrvRecords = (
  base: string,
  id: string,
  after: number,
  token: string,
  transport?: Transport,
) =>
  peer({ base, token, transport })
    .json('GET', encoded`/crvcode/sessions/${id}/records`, {
      query: { after: Math.max(0, Math.floor(after) || 0) },
      read: record({ records: list(asSent<unknown>), next: number }),
    })
    .catch(() => null)
