/*
 * Finds, lists, installs, creates and removes surfaces over HTTP. Each call builds a `peer` from
 * its options, sends one request and reads the field it needs from the answer. Typed codes are
 * brought into their normal form first, and an unknown code is a result, not an error. Other
 * failures throw `SurfacesOffline` or `SurfacesRefused`.
 */
import { platformFetch, type Transport } from '../bridge'
import { failureText } from '../failureText'
import { encoded } from '../http'
import { peer } from '../peer'
import { asSent, field, filled, maybe, or } from '../read'
import { Refusal, type RefusalFacts } from '../refusal'
import {
  type InstalledSurface,
  installedSurfaces,
  normalizeCode,
  type Surface,
  type SurfacePreview,
  surfacePreview,
} from './surface'

export class SurfacesOffline extends Error {
  override name = 'SurfacesOffline'
  readonly detail: string

  constructor(detail: string) {
    super(`surface storage is unreachable: ${detail}`)
    this.detail = detail
  }
}

export class SurfacesRefused extends Refusal {
  override name = 'SurfacesRefused'
  /** What the service said; empty when it said nothing. */
  readonly detail: string

  /**
   * `detail` stays empty when the service gave no words, while the message then falls back to the
   * status.
   */
  constructor(detail: string, facts: RefusalFacts) {
    super(detail || `surfaces request refused with ${facts.status}`, facts)
    this.detail = detail
  }
}

export interface SurfacesOptions {
  base?: string
  fetchImpl?: Transport
  /** How long an answer may take. */
  limitMs?: number
}

const service = ({ base = '', fetchImpl = platformFetch, limitMs }: SurfacesOptions = {}) =>
  peer({
    base,
    transport: fetchImpl,
    limitMs,
    credentials: 'include',
    unreachable: (cause) => new SurfacesOffline(failureText(cause)),
    refused: (answer) => new SurfacesRefused(answer.said, answer),
  })

const NOT_FOUND = { found: false } as const

/**
 * An answer without a usable list reads as an empty one. A 404 still throws here, as it has no
 * `on` entry.
 */
export const listSurfaces = (options?: SurfacesOptions): Promise<InstalledSurface[]> =>
  service(options).json('GET', '/api/surfaces', { read: field('surfaces', or(installedSurfaces, [])) })

export async function findSurface(
  typed: string,
  options?: SurfacesOptions,
): Promise<{ found: false } | { found: true; surface: SurfacePreview }> {
  const code = normalizeCode(typed)
  // A code such as "10" has no permitted sign and normalizes to nothing, so no request is made.
  if (!code) return NOT_FOUND
  const surface = await service(options).json('GET', encoded`/api/surfaces/code/${code}`, {
    read: field('surface', surfacePreview),
    on: { 404: () => null },
  })
  return surface ? { found: true, surface } : NOT_FOUND
}

/** `name` is the person's own name for it. */
export async function installSurface(
  typed: string,
  name?: string,
  options?: SurfacesOptions,
): Promise<{ found: false } | { found: true; id?: string }> {
  const code = normalizeCode(typed)
  if (!code) return NOT_FOUND
  const id = await service(options).json('POST', '/api/surfaces/install', {
    body: { code, name: name?.trim() || undefined },
    read: field('id', maybe(filled)),
    on: { 404: () => null },
  })
  // `null` comes from the 404 and means not found. `undefined` means that the install succeeded
  // without telling an id, so the surface is still found and the `id` key is left out.
  return id === null ? NOT_FOUND : { found: true, ...(id && { id }) }
}

export const createSurface = (surface: Partial<Surface>, options?: SurfacesOptions): Promise<Surface> =>
  service(options).json('POST', '/api/surfaces', { body: surface, read: field('surface', asSent<Surface>) })

/**
 * The id is escaped to stay one path segment: `a/b` is sent as `a%2Fb`.
 */
export const removeSurface = (id: string, options?: SurfacesOptions): Promise<void> =>
  service(options).tell('DELETE', encoded`/api/surfaces/install/${id}`)
