/*
 * Gives each device permission a pair of read and ask. Microphone and camera are wrapped here so
 * that they stay askable until a request is refused; notifications bring their own such rule.
 */
import {
  askNotificationPermission,
  createDefaultChannel,
  notificationPermission,
} from './notifications/notifications'
import { askableUntilRefused, type PermissionDoor } from './permissionDoor'

export type DeviceDoors = Partial<Record<'notifications' | 'microphone' | 'camera', PermissionDoor>>

/**
 * Loaded at the first read or request, not at the start; it answers for the microphone too.
 */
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
  microphone: askableUntilRefused({
    read: async () => (await camera()).getMicrophonePermissionsAsync(),
    ask: async () => (await camera()).requestMicrophonePermissionsAsync(),
  }),
  camera: askableUntilRefused({
    read: async () => (await camera()).getCameraPermissionsAsync(),
    ask: async () => (await camera()).requestCameraPermissionsAsync(),
  }),
}
