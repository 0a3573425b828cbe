// Stands in for the native side of packages. One that throws on import in Jest gets its stand-in here.
require('react-native-gesture-handler/jestSetup')

// The real library removes the style animations from its own views. Those that are left stand on a plain view, where
// the phone ignores them.
jest.unmock('react-native-reanimated')

jest.mock('react-native-reanimated/lib/module/css/native/proxy')

jest.mock('react-native-safe-area-context', () => require('react-native-safe-area-context/jest/mock').default)

jest.mock('expo-secure-store', () => {
  const kept = new Map()
  const checked = (key) => {
    if (!/^[\w.-]+$/.test(key)) throw new Error(`Invalid key provided to SecureStore: ${key}`)
    return key
  }
  return {
    getItemAsync: async (key) => kept.get(checked(key)) ?? null,
    setItemAsync: async (key, value) => void kept.set(checked(key), value),
    setItem: (key, value) => void kept.set(checked(key), value),
    deleteItemAsync: async (key) => void kept.delete(checked(key)),
  }
})

// The microphone is refused, so nothing is recorded.
jest.mock('expo-audio', () => ({
  requestRecordingPermissionsAsync: async () => ({ granted: false, status: 'denied', canAskAgain: true }),
  getRecordingPermissionsAsync: async () => ({ granted: false, status: 'denied', canAskAgain: true }),
  setAudioModeAsync: async () => undefined,
}))

jest.mock('expo-crypto', () => ({
  randomUUID: () => require('node:crypto').randomUUID(),
  getRandomBytes: (count) => new Uint8Array(require('node:crypto').randomBytes(count)),
}))

jest.mock('expo-notifications', () => {
  const refused = async () => ({ granted: false, status: 'denied', canAskAgain: true })
  const done = async () => undefined
  const listen = () => ({ remove() {} })
  return {
    AndroidImportance: {},
    DEFAULT_ACTION_IDENTIFIER: 'tap',
    getPermissionsAsync: refused,
    requestPermissionsAsync: refused,
    setNotificationChannelAsync: done,
    setNotificationCategoryAsync: done,
    registerTaskAsync: done,
    setNotificationHandler() {},
    getAllScheduledNotificationsAsync: async () => [],
    getLastNotificationResponse: () => null,
    clearLastNotificationResponse: () => undefined,
    addNotificationReceivedListener: listen,
    addNotificationResponseReceivedListener: listen,
  }
})

jest.mock('expo-video', () => ({ useVideoPlayer: () => ({}), VideoView: 'VideoView' }))

jest.mock('react-native-webview', () => ({ WebView: 'WebView' }))

jest.mock('expo-sharing', () => ({ getSharedPayloads: () => [], clearSharedPayloads() {} }))

// The page is made by the bundler, which does not run in tests.
jest.mock('../src/platform/sandbox/readSandboxPage', () => ({
  readSandboxPage: async () => '<!doctype html>',
}))

// The phone's engine lacks this method.
delete Array.prototype.toSorted
