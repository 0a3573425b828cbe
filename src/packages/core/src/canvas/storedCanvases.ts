// The canvases that the service stores, reached as the person who is signed in or through a shared link.

import type { ClientConfig } from '../capture/clientConfig'
import { failureText } from '../failureText'
import { encoded } from '../http'
import type { Fields } from '../json'
import { type Answer, jsonOf, peer, type RequestOptions } from '../peer'
import { field, fields, or, rows } from '../read'
import { Refusal } from '../refusal'
import { serviceOf } from '../serviceOptions'

export interface CanvasOptions extends ClientConfig {
  /** The token of a shared link. It wins over the default one, and an empty one means none. */
  link?: string | null
}

export class CanvasOffline extends Error {
  override name = 'CanvasOffline'
  constructor(readonly detail: string) {
    super(`canvas storage is unreachable: ${detail}`)
  }
}

export class CanvasRefused extends Refusal {
  override name = 'CanvasRefused'
  constructor(
    status: number,
    readonly detail = '',
    code = '',
  ) {
    super(detail || `canvas request refused with ${status}`, { status, code })
  }
}

export class CanvasStale extends Refusal {
  override name = 'CanvasStale'
  constructor(readonly current: Fields | null) {
    super('a newer version of this canvas already exists', { status: 409 })
  }
}

let defaultLink: string | null = null

export function setCanvasLinkToken(token: string | null): void {
  defaultLink = token
}

export const canvasLinkTokenOf = (options: CanvasOptions = {}): string | null => options.link ?? defaultLink

export const canvasApiPath = (path: string, options?: CanvasOptions): string =>
  canvasLinkTokenOf(options) ? path.replace(/^\/api\/canvas/, '/api/canvas-link') : path

/** The answer of a success, or of the one other status that the door handles. */
async function ask(
  options: CanvasOptions,
  method: string,
  path: string,
  { handles, ...request }: RequestOptions & { handles?: number } = {},
): Promise<Answer> {
  const link = canvasLinkTokenOf(options)
  const answer = await peer({
    ...serviceOf({ base: options.base, fetchImpl: options.fetchImpl }),
    headers: link ? { 'x-canvas-link': link } : {},
    unreachable: (cause) => new CanvasOffline(failureText(cause)),
  }).answer(method, canvasApiPath(path, options), request)
  if (!answer.ok && answer.status !== handles)
    throw new CanvasRefused(answer.status, answer.said, answer.code)
  return answer
}

const canvasIn = (answer: Answer) => field('canvas', or(fields, null))(jsonOf(answer))

export async function listCanvases(
  { project, archived }: { project?: string; archived?: boolean } = {},
  options: CanvasOptions = {},
): Promise<Fields[]> {
  const answer = await ask(options, 'GET', '/api/canvas', { query: { project, archived } })
  return field('canvases', rows(fields))(jsonOf(answer))
}

export async function getCanvas(id: string, options: CanvasOptions = {}): Promise<Fields | null> {
  const answer = await ask(options, 'GET', encoded`/api/canvas/${id}`, { handles: 404 })
  return answer.ok ? canvasIn(answer) : null
}

/** Gives the canvas as it was stored. Fails with `CanvasStale` when the service holds a newer one. */
export async function putCanvas(canvas: object, options: CanvasOptions = {}): Promise<Fields> {
  const answer = await ask(options, 'PUT', '/api/canvas', { body: canvas, handles: 409 })
  const stored = canvasIn(answer)
  if (!answer.ok) throw new CanvasStale(stored)
  if (!stored) throw new CanvasRefused(answer.status, 'server returned no canvas')
  return stored
}

export async function deleteCanvas(id: string, options: CanvasOptions = {}): Promise<void> {
  await ask(options, 'DELETE', encoded`/api/canvas?id=${id}`)
}
