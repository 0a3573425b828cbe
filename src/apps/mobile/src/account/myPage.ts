import { loadProfile } from '@corvane/core/account/profile'
import { loadPublicPage, publicPageUrl, setPublicSite } from '@corvane/core/account/publicPage'
import type { Transport } from '@corvane/core/bridge'
import { filled } from '@corvane/core/read'
import { useEffect, useState } from 'react'
import { http } from '../platform/http'
import { settings } from '../platform/settings'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { type OwnerScope, useOwnerScope } from '../session/ownerScope'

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
    const handle = profile && (page.handle || filled(profile.handle))
    return handle ? { handle, published: page.published, url: publicPageUrl(handle) } : null
  } catch {
    return null
  }
}

/** The signed-in person's public page, read once for a screen and anew for the next owner. */
export function useMyPage(): MyPage | null {
  const scope = useOwnerScope()
  const [read, setRead] = useState<{ scope: OwnerScope; page: MyPage | null } | null>(null)
  useEffect(() => {
    if (!scope.owner) return
    loadMyPage(APP_BASE_URL, getSessionContext().token ?? '').then((page) => {
      if (!scope.ended) setRead({ scope, page })
    })
  }, [scope])
  return read?.scope === scope ? read.page : null
}
