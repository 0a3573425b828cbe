import { documentExistsNow, documents } from '../../platform/storage/documents'

const FILE = 'corvane.launch.cube.txt'

/** A broken file store counts as seen: it would bring the cube at every launch. */
export function launchCubeSeen(): boolean {
  try {
    return documentExistsNow(FILE)
  } catch {
    return true
  }
}

export function markLaunchCubeSeen(): void {
  if (!launchCubeSeen()) documents.write(FILE, '1').catch(() => undefined)
}
