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

export const permissionDoors: DeviceDoors = {
  notifications: {
    read: () => notificationPermission(),
    async ask() {
      // Android shows its request only to an app that has a channel.
      await createDefaultChannel().catch(() => undefined)
      return askNotificationPermission()
    },
  },
  microphone: {
    read: async () => (await camera()).getMicrophonePermissionsAsync(),
    ask: async () => (await camera()).requestMicrophonePermissionsAsync(),
  },
  camera: {
    read: async () => (await camera()).getCameraPermissionsAsync(),
    ask: async () => (await camera()).requestCameraPermissionsAsync(),
  },
}
