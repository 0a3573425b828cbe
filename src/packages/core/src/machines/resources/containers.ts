import type { Transport } from '../../bridge'
import { encoded } from '../../http'
import { asSent, block, field, or, rows, text } from '../../read'
import { Refusal, UnreadableAnswer } from '../../refusal'
import { CONFIRMED, detailOf, resourcePeer } from './resourcePeer'

export type DockerResource = 'container' | 'image' | 'volume'

const removal = (kind: DockerResource, id: string) => encoded`/docker/${kind}s/${id}/rm`
const container = (id: string, door: string) => encoded`/docker/containers/${id}/` + door

/** The Docker engine of a machine. A change takes two steps: its preview gives the prompt to show first. */
export function containersSource(base: string, token = '', transport?: Transport) {
  const { json, answer } = resourcePeer(base, token, transport)

  async function promptOf(path: string): Promise<unknown> {
    const got = await answer('POST', path, { body: {} })
    if (got.status === 409 && got.json !== undefined) return got.json
    throw new Refusal(detailOf(got) || `expected a confirmation prompt, got ${got.status}`, got)
  }

  return {
    async status(): Promise<unknown> {
      const got = await answer('GET', '/docker/status')
      if (!got.ok) return { available: false, reason: detailOf(got) }
      if (got.json === undefined) throw new UnreadableAnswer(got)
      return got.json
    },
    list: (): Promise<{ containers: unknown[]; unavailable?: string }> =>
      json('GET', '/docker/containers', {
        read: block({ containers: rows(asSent) }),
        on: { 503: (got) => ({ containers: [], unavailable: detailOf(got) || 'docker is not running' }) },
      }),
    images: () => json('GET', '/docker/images', { read: field('images', rows(asSent)) }),
    volumes: () => json('GET', '/docker/volumes', { read: field('volumes', rows(asSent)) }),
    usage: () => json('GET', '/docker/usage'),
    previewRemove: (kind: DockerResource, id: string) => promptOf(removal(kind, id)),
    remove: (kind: DockerResource, id: string) => json('POST', removal(kind, id), CONFIRMED),
    logs: (id: string, tail = 200) =>
      json('GET', container(id, 'logs'), { query: { tail }, read: field('logs', or(text, '')) }),
    preview: (id: string, action: string) => promptOf(container(id, action)),
    act: (id: string, action: string) => json('POST', container(id, action), CONFIRMED),
  }
}
