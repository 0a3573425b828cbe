/*
 * Gives the web build the same members as pushGate.ts, with fixed answers; the import is of types
 * alone, so push.ts is not loaded.
 */
import type { PushState, PushSupport } from './push'

// The web build never has push.

export type { PushState }
export const pushState = async (): Promise<PushState> => ({ support: 'unsupported', enabled: false })
export const enablePush = async (): Promise<PushSupport> => 'unsupported'
export const disablePush = async (_signal?: AbortSignal): Promise<void> => undefined
export const onNotificationTap =
  (_navigate: (path: string) => void): (() => void) =>
  () =>
    undefined
export const wasJustTapped = (): boolean => false
