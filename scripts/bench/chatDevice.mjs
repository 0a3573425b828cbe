// Takes the place of the phone around the chats. Files lie in memory, so that only the app's own work is timed.
import expoConfig from '../../src/apps/mobile/app.config.js'

/**
 * A file is the list of pieces written to it, so that an append costs one push and joining waits
 * until somebody reads.
 */
const files = new Map()
/**
 * An object, because an importing module can reset a property to 0 but cannot assign to an
 * imported binding.
 */
export const device = { written: 0 }
export const Paths = { document: 'documents', cache: 'cache' }

export class File {
  constructor(folder, name) {
    this.uri = `${folder}/${name}`
  }
  get exists() {
    return files.has(this.uri)
  }
  text = async () => files.get(this.uri).join('')
  write(text, { append = false } = {}) {
    device.written += Buffer.byteLength(text)
    if (append) files.get(this.uri).push(text)
    else files.set(this.uri, [text])
  }
}

/**
 * Hands over the list of pieces itself and replaces what lay at the target. Nothing is added to
 * `device.written`.
 */
export async function moveAsync({ from, to }) {
  files.set(to, files.get(from))
  files.delete(from)
}

const followers = new Set()
export const AppState = {
  currentState: 'active',
  addEventListener(_event, follow) {
    followers.add(follow)
    return { remove: () => followers.delete(follow) }
  },
}
/**
 * Goes through a copy, so that a follower may remove itself while it is called. `currentState`
 * stays "active".
 */
export const leaveApp = () => [...followers].map((follow) => follow('background'))

export const Platform = {
  OS: 'android',
  select: ({ android, native, default: other }) => android ?? native ?? other,
}
export default { expoConfig }
export const localeTags = () => ['en']
export const nameSurroundLanguage = () => {}
