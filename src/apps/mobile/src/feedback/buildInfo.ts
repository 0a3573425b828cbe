import { appVersion, settings } from '../platform/settings'

export interface BuildInfo {
  id: string
  kind: 'native'
  version: string
}

/** Which build of the app is running. */
export function buildInfo(): BuildInfo {
  const { androidVersionCode } = settings
  const id = androidVersionCode ? `${appVersion} (${androidVersionCode})` : appVersion
  return { id, kind: 'native', version: appVersion }
}

export type ReleaseChannel = 'dev' | 'staging' | 'prod'

export function releaseChannel(): ReleaseChannel {
  const { releaseEnv } = settings
  return releaseEnv === 'dev' || releaseEnv === 'staging' ? releaseEnv : 'prod'
}
