import {
  askNotificationPermission,
  createDefaultChannel,
  notificationPermission,
} from './notifications/notifications'

/** What the system says about one permission. The status is "undetermined" while it has never asked. */
export interface PermissionAnswer {
  granted: boolean
  status: string
  canAskAgain?: boolean
}

export interface PermissionDoor {
  /** Shows no dialog. */
  read(): Promise<PermissionAnswer>
  /** Shows the system's request, where the system still will. */
  ask(): Promise<PermissionAnswer>
}

export type DeviceDoors = Partial<Record<'notifications' | 'microphone' | 'camera', PermissionDoor>>

const camera = async () => (await import('expo-camera')).Camera

/** An "Only this time" that has run out looks the same as a refusal for good. Only a new request tells which it is. */
export function askableUntilRefused(device: PermissionDoor): PermissionDoor {
  let wasRefused = false
  return {
    read: async () => ({ ...(await device.read()), ...(!wasRefused && { canAskAgain: true }) }),
    async ask() {
      const answer = await device.ask()
      wasRefused = !answer.granted
      return answer
    },
  }
}

export const permissionDoors: DeviceDoors = {
  notifications: {
    read: () => notificationPermission(),
    async ask() {
      // Android shows its request only to an app that has a channel.
      await createDefaultChannel().catch(() => undefined)
      return askNotificationPermission()
    },
  },
  microphone: askableUntilRefused({
    read: async () => (await camera()).getMicrophonePermissionsAsync(),
    ask: async () => (await camera()).requestMicrophonePermissionsAsync(),
  }),
  camera: askableUntilRefused({
    read: async () => (await camera()).getCameraPermissionsAsync(),
    ask: async () => (await camera()).requestCameraPermissionsAsync(),
  }),
}
