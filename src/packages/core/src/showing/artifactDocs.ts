/*
 * Reads artifact documents from a service by GET requests that carry cookies. Both exported
 * functions go through one request helper, which makes a failed connection and a refusing status
 * two different error classes, so that a caller can tell them apart.
 */
import { platformFetch, type Transport } from '../bridge'
import { encoded, type Query } from '../http'
import { fieldsOf } from '../json'
import { peer } from '../peer'
import { asSent, block, isTrue, rows, text } from '../read'
import { Refusal } from '../refusal'

export class ArtifactDocOffline extends Error {
  override name = 'ArtifactDocOffline'
  constructor(cause: unknown) {
    super(`artifact door unreachable: ${text(fieldsOf(cause).message) ?? String(cause)}`, { cause })
  }
}

export class ArtifactDocRefused extends Refusal {
  override name = 'ArtifactDocRefused'
}

async function ask(
  base: string,
  path: string,
  query: Query,
  transport: Transport = platformFetch,
): Promise<unknown> {
  const service = peer({
    base,
    transport,
    credentials: 'include',
    unreachable: (cause) => new ArtifactDocOffline(cause),
  })
  const answer = await service.answer('GET', path, { query })
  if (!answer.ok)
    throw new ArtifactDocRefused(answer.said || `artifact door refused: HTTP ${answer.status}`, answer)
  // A success that is not JSON fails with the parser's own error.
  return answer.json ?? JSON.parse(answer.text)
}

/**
 * A missing docs gives an empty list, and only a real true counts as more; the text 'true' gives
 * false.
 */
const docsPage = block({ docs: rows(asSent<unknown>), more: isTrue })

/** The documents that the service keeps, as it sends them. */
export async function fetchArtifactDocs(
  base: string,
  { limit, fetchImpl }: { limit?: number; fetchImpl?: Transport } = {},
): Promise<{ docs: unknown[]; more: boolean }> {
  // A limit of 0 becomes null like a missing one, and the query then leaves it out.
  return docsPage(await ask(base, '/api/artifact-docs', { limit: limit || null }, fetchImpl))
}

export async function fetchArtifactDoc(
  base: string,
  id: string,
  { version, fetchImpl }: { version?: number | string; fetchImpl?: Transport } = {},
): Promise<unknown> {
  // The id is escaped as one path segment, so 'a/b' is sent as a%2Fb and cannot add a level to the
  // path.
  return ask(base, encoded`/api/artifact-docs/${id}`, { version: version || null }, fetchImpl)
}
