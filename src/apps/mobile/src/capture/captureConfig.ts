import type { ClientConfig } from '@corvane/core/capture/clientConfig'
import { bearer, joinHeaders } from '@corvane/core/http'
import { http } from '../platform/http'
import { Said } from '../service/failure'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { captureOwner } from '../session/captureOwner'

/**
 * How the Library of one owner is reached. It sends nothing once somebody else, or another token, is signed in. The
 * Library is the person's in every workspace, so no workspace is named.
 */
export function captureConfig(owner: string): Required<ClientConfig> {
  const { token } = getSessionContext()
  return {
    base: APP_BASE_URL,
    async fetchImpl(address, options) {
      if (captureOwner() !== owner || getSessionContext().token !== token)
        throw new Said('Account changed. Reopen Library.')
      const headers = joinHeaders(options?.headers, bearer(token ?? ''))
      return http(address, { ...options, headers, credentials: 'include' })
    },
  }
}
