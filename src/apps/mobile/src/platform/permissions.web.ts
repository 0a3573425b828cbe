import type { PermissionAnswer } from './permissionDoor'
import type { DeviceDoors } from './permissions'

const GRANTED: PermissionAnswer = { granted: true, status: 'granted' }
const unread = async (): Promise<PermissionAnswer> => ({ granted: false, status: 'undetermined' })

export const permissionDoors: DeviceDoors = {
  microphone: {
    read: unread,
    // A page asks by opening the microphone, which rejects when the person refuses.
    async ask() {
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
      for (const track of stream.getTracks()) track.stop()
      return GRANTED
    },
  },
  // A page takes pictures through the browser's own dialog, and the browser itself asks when the page films.
  camera: { read: unread, ask: async () => GRANTED },
}
