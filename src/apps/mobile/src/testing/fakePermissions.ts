/*
 * Answers permission questions from one standing per kind, which a test sets in `fakePermissions`.
 * Each door looks its standing up at every call, so a change takes effect at once, even on a door
 * already handed out.
 */
import type { PermissionAnswer, PermissionDoor } from '../platform/permissionDoor'
import type { DeviceDoors } from '../platform/permissions'

type Kind = keyof DeviceDoors
/** "allows" and "refuses": the person has not been asked yet, and will answer so. */
type Standing = 'granted' | 'allows' | 'refuses' | 'blocked'

const ALL_GRANTED = { notifications: 'granted', microphone: 'granted', camera: 'granted' } as const

/** All is granted unless a test says otherwise: `fakePermissions.microphone = 'blocked'`. */
export const fakePermissions: Record<Kind, Standing> = { ...ALL_GRANTED }
/**
 * Writes into the same object, because the doors and the tests all hold on to it.
 */
export const resetPermissions = (): void => void Object.assign(fakePermissions, ALL_GRANTED)

function answerOf(standing: Standing): PermissionAnswer {
  if (standing === 'granted') return { granted: true, status: 'granted', canAskAgain: true }
  if (standing === 'blocked') return { granted: false, status: 'denied', canAskAgain: false }
  // "allows" and "refuses" look alike until the person is asked.
  return { granted: false, status: 'undetermined', canAskAgain: true }
}

const door = (kind: Kind): PermissionDoor => ({
  read: async () => answerOf(fakePermissions[kind]),
  async ask() {
    // The grant is stored, so a later `read` gives "granted" too.
    if (fakePermissions[kind] === 'allows') fakePermissions[kind] = 'granted'
    return answerOf(fakePermissions[kind])
  },
})

export const fakePermissionDoors = {
  notifications: door('notifications'),
  microphone: door('microphone'),
  camera: door('camera'),
}
