import { documentExistsNow, documents } from '../../platform/storage/documents'

const FILE = 'corvane.launch.cube.txt'

/** When the file store is broken, the cube counts as seen: otherwise it would be shown at every launch. */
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
