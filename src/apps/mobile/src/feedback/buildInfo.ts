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

/** The app's version and build in one line, for a person to tell support. */
export function buildLabel(): string {
  const channel = releaseChannel()
  const { id } = buildInfo()
  // The app takes no updates over the air: its bundle is always the one it was installed with.
  return channel === 'prod' ? `native · ${id}` : `${channel} ${id} · ${__DEV__ ? 'debug' : 'release'} bundle`
}
