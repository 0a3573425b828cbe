import { joinHeaders } from '@corvane/core/http'
import { http } from '../platform/http'
import { APP_BASE_URL } from './origins'
import { sessionHeaders } from './sessionContext'

/** Asks the service as the signed-in person; a refusal rejects with "http_" and its status. */
export async function appJson<T>(path: string, init: RequestInit = {}): Promise<T> {
  const type = init.body ? { 'content-type': 'application/json' } : undefined
  const response = await http(APP_BASE_URL + path, {
    credentials: 'include',
    ...init,
    headers: joinHeaders({ accept: 'application/json' }, type, sessionHeaders(), init.headers),
  })
  if (response.ok) return response.json() as Promise<T>
  throw Object.assign(new Error(`http_${response.status}`), { status: response.status })
}
