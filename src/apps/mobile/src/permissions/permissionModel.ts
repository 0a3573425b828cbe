import type { PermissionAnswer, PermissionDoor } from '../platform/permissionDoor'

export const PERMISSION_KINDS = ['notifications', 'microphone', 'camera', 'photos', 'localNetwork'] as const
export type PermissionKind = (typeof PERMISSION_KINDS)[number]

/** "ask": the system will still show its request. "blocked": only the system settings can change it. */
export type PermissionStatus = 'granted' | 'ask' | 'blocked' | 'unknown' | 'notNeeded'
export type PermissionStatuses = Partial<Record<PermissionKind, PermissionStatus>>
export type PermissionSystem = 'android' | 'ios' | 'web'

export interface PermissionSetup {
  os: PermissionSystem
  doors: Partial<Record<PermissionKind, PermissionDoor>>
  openSettings(): Promise<unknown>
}

/** Keeps no status: every call asks the system again. None of them rejects. */
export interface PermissionModel {
  os: PermissionSystem
  kinds(): PermissionKind[]
  read(kind: PermissionKind): Promise<PermissionStatus>
  readAll(): Promise<PermissionStatuses>
  /** Shows the system's request where it can still be shown. */
  request(kind: PermissionKind): Promise<PermissionStatus>
  /** Whether the app's page in the system settings opened. */
  openSettings(): Promise<boolean>
}

export function statusOfAnswer({ granted, status, canAskAgain }: PermissionAnswer): PermissionStatus {
  if (granted) return 'granted'
  return status !== 'undetermined' && canAskAgain === false ? 'blocked' : 'ask'
}

export const statusAfterRequest = (answer: PermissionAnswer): PermissionStatus =>
  answer.granted ? 'granted' : 'blocked'

export const kindsFor = (os: PermissionSystem): PermissionKind[] =>
  os === 'web' ? [] : PERMISSION_KINDS.filter((kind) => os === 'ios' || kind !== 'localNetwork')

export const needsAttention = (status: PermissionStatus): boolean => status === 'ask' || status === 'blocked'

export const firstRunWorthShowing = (statuses: PermissionStatuses): boolean =>
  Object.values(statuses).includes('ask')

const SETTINGS_LABELS: Record<PermissionKind, string> = {
  notifications: 'Notifications',
  microphone: 'Microphone',
  camera: 'Camera',
  photos: 'Photos',
  localNetwork: 'Local Network',
}

/** The labels that lead to a kind's switch in the system settings. */
export const settingsPath = (kind: PermissionKind, os: PermissionSystem): string[] =>
  os === 'android'
    ? ['Settings', 'Apps', 'Corvane', 'Permissions', SETTINGS_LABELS[kind]]
    : ['Settings', 'Corvane', SETTINGS_LABELS[kind]]

export function createPermissions({ os, doors, openSettings }: PermissionSetup): PermissionModel {
  async function read(kind: PermissionKind): Promise<PermissionStatus> {
    if (os === 'web') return 'unknown'
    // The system's picker hands over only what the person picks.
    if (kind === 'photos') return 'notNeeded'
    const door = doors[kind]
    try {
      return door ? statusOfAnswer(await door.read()) : 'unknown'
    } catch {
      return 'unknown'
    }
  }

  return {
    os,
    kinds: () => kindsFor(os),
    read,
    readAll: async () =>
      Object.fromEntries(await Promise.all(kindsFor(os).map(async (kind) => [kind, await read(kind)]))),
    async request(kind) {
      const current = await read(kind)
      if (current !== 'ask' && current !== 'unknown') return current
      const door = doors[kind]
      try {
        return door ? statusAfterRequest(await door.ask()) : 'unknown'
      } catch {
        return 'blocked'
      }
    },
    async openSettings() {
      try {
        await openSettings()
        return true
      } catch {
        return false
      }
    },
  }
}
