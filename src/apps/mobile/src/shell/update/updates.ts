/*
 * Asks the download host for its manifest and decides whether that holds a newer build for this
 * platform. checkForUpdate does the request under a deadline and hands the parsed body to
 * pickUpdate, which checks the fields and needs no network.
 */
import { fields, text } from '@corvane/core/read'
import { http } from '../../platform/http'
import { settings } from '../../platform/settings'
import { withDeadline } from '../../service/deadline'

export const UPDATE_MANIFEST_URL = `https://${settings.models.downloadHost}/mobile/latest.json`

/**
 * Host names are compared whole, so a subdomain counts only if it is listed itself.
 */
const TRUSTED_HOSTS = [new URL(UPDATE_MANIFEST_URL).hostname, ...Object.values(settings.appleHosts)]
const CHECK_LIMIT_MS = 6000
const VERSION_CHARS = 40
const NOTES_CHARS = 400

export interface UpdateQuery {
  platform: string
  /** The installed build; 0 when it is not known. */
  build?: number
  tablet?: boolean
}

export interface UpdateOffer {
  version: string
  build: number
  url: string
  notes: string
}

function trusted(address: unknown): string | null {
  // new URL throws on what it cannot parse, so that is ruled out first.
  if (typeof address !== 'string' || !URL.canParse(address)) return null
  const { protocol, hostname } = new URL(address)
  return protocol === 'https:' && TRUSTED_HOSTS.includes(hostname) ? address : null
}

/** The build of the manifest that is newer than the installed one and lies on a trusted host. */
export function pickUpdate(
  manifest: unknown,
  { platform, build: installed, tablet }: UpdateQuery,
): UpdateOffer | null {
  const entry = fields(fields(manifest)?.[platform])
  if (platform === 'web' || !installed || !entry) return null
  const isAndroid = platform === 'android'
  const build = Number(isAndroid ? entry.versionCode : entry.build)
  // An Android tablet prefers its own address, and takes the general one if that is absent or
  // refused.
  const url = (isAndroid && tablet && trusted(entry.tabletUrl)) || trusted(entry.url)
  if (!Number.isSafeInteger(build) || build <= installed || !url) return null
  return {
    version: text(entry.version)?.slice(0, VERSION_CHARS) ?? String(build),
    build,
    url,
    notes: text(entry.notes)?.slice(0, NOTES_CHARS) ?? '',
  }
}

/** Asks the download host. Null when there is no newer build, and after any failure. */
export async function checkForUpdate(query: UpdateQuery, transport = http): Promise<UpdateOffer | null> {
  if (query.platform === 'web' || !query.build) return null
  // Reading the body lies inside the deadline too, and a body that is not JSON ends as null like a
  // failed request.
  return withDeadline(async (signal) => {
    const answer = await transport(`${UPDATE_MANIFEST_URL}?b=${query.build}`, {
      headers: { accept: 'application/json' },
      signal,
    })
    return answer.ok ? pickUpdate(await answer.json(), query) : null
  }, CHECK_LIMIT_MS).catch(() => null)
}
