import type { Transport } from '../../bridge'
import { type PageStorage, pageStorage, readStored } from '../../page'
import { peer } from '../../peer'
import { field, text } from '../../read'

/** The page storage key of the machine that this front end runs on. */
export const SELF_NODE_KEY = 'crv.node.self'

/** Asks the runner on this computer which of the service's machines it is; empty when it cannot say. */
export const askSelfNode = (base: string, token = '', transport?: Transport): Promise<string> =>
  peer({ base, token, transport })
    .json('GET', '/healthz', { read: field('node', field('id', text)) })
    .catch(() => '')

export const selfNodeId = (storage: PageStorage | null = pageStorage()): string =>
  readStored(storage, SELF_NODE_KEY) ?? ''

/** True only when a new id was stored. */
export function rememberSelfNode(id: string, storage: PageStorage | null = pageStorage()): boolean {
  try {
    if (!id || !storage || storage.getItem(SELF_NODE_KEY) === id) return false
    storage.setItem(SELF_NODE_KEY, id)
    return true
  } catch {
    return false
  }
}
