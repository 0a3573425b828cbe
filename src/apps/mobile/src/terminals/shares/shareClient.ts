/*
 * Describes the session-share requests as plain data and sends them. The builders in shareRequests
 * do no I/O; shareFetch takes what they return, sends it as the account, and yields a body that
 * the caller still has to read field by field. Refused answers arrive as ShareApiError.
 */
import type { Transport } from '@corvane/core/bridge'
import { encoded } from '@corvane/core/http'
import type { Answer } from '@corvane/core/peer'
import { Refusal, refusalCode } from '@corvane/core/refusal'
import { PERSON_WAITS_MS } from '../../service/deadline'
import { servicePeer } from '../../service/service'
import { DEFAULT_SHARE_TTL_HOURS, type DriveDecision, type ShareRole } from './shares'

interface ShareRequest {
  method: 'GET' | 'POST' | 'DELETE'
  path: string
  body?: object
}

export interface CreateShareInput {
  deviceId: string
  workspaceId: string
  sid: string
  role: ShareRole
  ttlHours?: number
  cmd?: string
  label?: string
  guestLabel?: string
}

export class ShareApiError extends Refusal {
  override name = 'ShareApiError'
}

const SHARES = '/api/session-shares'
/**
 * The tag encodes the id, so 'a/b' becomes a%2Fb and stays one path segment. The action is
 * appended as it is and must bring its own slash.
 */
const pathOf = (id: string, action = '') => SHARES + encoded`/${id}` + action

export const shareRequests = {
  list: (): ShareRequest => ({ method: 'GET', path: SHARES }),
  // The labels stay in `named` so that their trimmed forms can take the plain names. A label of
  // two spaces trims to nothing and its key is left out of the body; ' Kim ' is sent as 'Kim'.
  create({ deviceId, workspaceId, sid, role, ttlHours, cmd, ...named }: CreateShareInput): ShareRequest {
    const label = named.label?.trim()
    const guestLabel = named.guestLabel?.trim()
    // `??` replaces only a missing lifetime; a 0 would be sent as 0.
    const body = { deviceId, workspaceId, sid, role, ttlHours: ttlHours ?? DEFAULT_SHARE_TTL_HOURS }
    return {
      method: 'POST',
      path: SHARES,
      body: { ...body, ...(cmd && { cmd }), ...(label && { label }), ...(guestLabel && { guestLabel }) },
    }
  },
  audit: (id: string): ShareRequest => ({ method: 'GET', path: pathOf(id, '/audit') }),
  renew: (id: string, ttlHours: number = DEFAULT_SHARE_TTL_HOURS): ShareRequest => ({
    method: 'POST',
    path: pathOf(id, '/renew'),
    body: { ttlHours },
  }),
  drive: (id: string, decision: DriveDecision): ShareRequest => ({
    method: 'POST',
    path: pathOf(id, '/drive'),
    body: { decision },
  }),
  revoke: (id: string): ShareRequest => ({ method: 'DELETE', path: pathOf(id) }),
}

/**
 * The message falls back from the service's own words to the raw text and then to the status: a
 * 502 with '<html>' reads '<html>', and a bare 500 reads 'HTTP 500'.
 */
const refused = ({ status, code, message, text, body }: Answer) =>
  new ShareApiError(message || text || `HTTP ${status}`, {
    status,
    code: refusalCode({ code, status }),
    body,
  })

/** The decoded answer, still to be read; undefined when it is not JSON. */
export const shareFetch = ({ method, path, body }: ShareRequest, transport?: Transport): Promise<unknown> =>
  servicePeer({ as: 'account', transport, refused, lenient: true, limitMs: PERSON_WAITS_MS }).json(
    method,
    path,
    {
      body,
    },
  )
