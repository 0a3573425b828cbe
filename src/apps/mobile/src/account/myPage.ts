/*
 * Loads the signed-in person's profile and public page together and joins them into one small
 * record, or null. The hook caches that record under the owner scope's id, so a change of person
 * starts from null instead of the previous page. Importing the module also sets the site origin
 * for the page addresses.
 */
import { loadProfile } from '@corvane/core/account/profile'
import { loadPublicPage, publicPageUrl, setPublicSite } from '@corvane/core/account/publicPage'
import type { Transport } from '@corvane/core/bridge'
import { filled } from '@corvane/core/read'
import { useQuery } from '@tanstack/react-query'
import { http } from '../platform/http'
import { settings } from '../platform/settings'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { useOwnerScope } from '../session/ownerScope'

setPublicSite(settings.siteOrigin)

/** What the person is shown of their own public page. */
export interface MyPage {
  handle: string
  published: boolean
  url: string
}

/** None without a handle, and when either half cannot be read. Never rejects. */
export async function loadMyPage(
  origin: string,
  token: string,
  transport: Transport = http,
): Promise<MyPage | null> {
  try {
    const [profile, page] = await Promise.all([
      loadProfile(origin, token, transport),
      loadPublicPage(origin, token, transport),
    ])
    // The page's own handle wins and the profile's is the fallback; without a profile there is no
    // page, even if the page has a handle.
    const handle = profile && (page.handle || filled(profile.handle))
    return handle ? { handle, published: page.published, url: publicPageUrl(handle) } : null
  } catch {
    return null
  }
}

/** The signed-in person's public page. */
export function useMyPage(): MyPage | null {
  const { id, owner } = useOwnerScope()
  const { data = null } = useQuery({
    queryKey: ['my-page', id],
    queryFn: () => loadMyPage(APP_BASE_URL, getSessionContext().token ?? ''),
    enabled: owner !== null,
    staleTime: 0,
  })
  return data
}
