import type { Transport } from '../../bridge'
import { encoded } from '../../http'
import { readAnswer } from '../../peer'
import { asSent, block, rows, text } from '../../read'
import { CONFIRMED, detailOf, resourcePeer } from './resourcePeer'

const world = (id: string, door = '') => encoded`/worlds/${id}` + door

/** A task world is an environment on a machine, made for one repository and branch. */
export function worldsSource(base: string, token = '', transport?: Transport) {
  const { json, send, answer } = resourcePeer(base, token, transport)
  return {
    list: (): Promise<{ worlds: unknown[]; unavailable?: string }> =>
      json('GET', '/worlds', {
        read: block({ worlds: rows(asSent) }),
        on: {
          503: (got) => ({ worlds: [], unavailable: detailOf(got) || 'this runner has no task worlds' }),
        },
      }),
    create: (repo: string, branch: string) => json('POST', '/worlds', { body: { repo, branch } }),
    up: (id: string) => json('POST', world(id, '/up')),
    sleep: (id: string) => json('POST', world(id, '/sleep')),
    reset: (id: string) => json('POST', world(id, '/reset'), CONFIRMED),
    reinstall: (id: string) => json('POST', world(id, '/install')),
    /** The sentence to show before `remove`. Without a confirmation the runner removes nothing. */
    previewRemove: async (id: string) => detailOf(await answer('DELETE', world(id))),
    /** Gives the runner's warning; empty when it has none. */
    async remove(id: string): Promise<string> {
      const { body } = await readAnswer(await send('DELETE', world(id), CONFIRMED))
      return text(body.warning) ?? ''
    },
  }
}
