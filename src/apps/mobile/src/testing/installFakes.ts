// Runs before every test file: the network, the device's stores, the router and the app's activity are fakes,
// empty at the start of each test, and motion is off. The test of one of these modules calls `jest.unmock` on it.
import * as mockActivity from './fakeActivity'
import * as mockAudio from './fakeAudio'
import * as mockFiles from './fakeFiles'
import * as mockModels from './fakeModels'
import * as mockNotifications from './fakeNotifications'
import * as mockPermissions from './fakePermissions'
import * as mockRouter from './fakeRouter'
import * as mockService from './fakeService'
import * as mockSockets from './fakeSockets'
import * as mockStores from './fakeStores'
import * as mockWebView from './fakeWebView'

jest.mock('../platform/deviceHttp', () => ({ deviceHttp: mockService.fakeHttp }))
jest.mock('../platform/streams/socket', () => ({ openSocket: mockSockets.openFakeSocket }))
jest.mock('../platform/storage/secureStore', () => ({
  secureStore: mockStores.fakeSecureStore,
  writeSecureNow: (key: string, value: string) => void mockStores.fakeSecureStore.kept.set(key, value),
}))
jest.mock('../platform/storage/documents', () => ({
  documents: mockStores.fakeDocuments,
  documentExistsNow: (name: string) => mockStores.fakeDocuments.has(name),
  readDocumentNow: (name: string) => mockStores.fakeDocuments.kept.get(name) ?? null,
}))
jest.mock('../platform/files/files', () => mockFiles.fakeFilesModule)
jest.mock('../platform/files/sharing', () => mockFiles.fakeSharingModule)
jest.mock('../platform/media/pickers', () => ({
  pickDocument: jest.fn(async () => null),
  pickMedia: jest.fn(async () => []),
}))
jest.mock('../platform/sandbox/readSandboxPage', () => ({ readSandboxPage: async () => '<!doctype html>' }))
jest.mock('../platform/media/video', () => ({ Video: 'Video' }))
jest.mock('../platform/webView/WebView', () => ({ WebView: mockWebView.WebView }))
jest.mock('../platform/audio/audioFiles', () => mockAudio.audioFilesModule)
jest.mock('../platform/audio/player', () => mockAudio.playerModule)
jest.mock('../platform/audio/recorder', () => mockAudio.recorderModule)
jest.mock('../platform/audio/speech', () => mockAudio.speechModule)
jest.mock('../platform/models/engine', () => mockModels.fakeEngine)
jest.mock('../platform/models/modelFiles', () => ({ modelFiles: mockModels.fakeModelFiles }))
jest.mock('../platform/models/sha256', () => require('../platform/models/sha256.web'))
jest.mock('../platform/random', () => ({
  randomId: () => require('node:crypto').randomUUID(),
  randomBytes: (count: number) => new Uint8Array(require('node:crypto').randomBytes(count)),
}))
jest.mock('../platform/clipboard', () => ({
  copyText: jest.fn(async () => undefined),
  pasteText: jest.fn(async () => ''),
}))
jest.mock('../platform/notifications/notifications', () => ({
  ...jest.requireActual('../platform/notifications/notifications'),
  ...mockNotifications.fakeNotificationsModule,
  pushToken: jest.fn(async () => null),
  canReceivePush: jest.fn(() => false),
  notificationPermission: () => mockPermissions.fakePermissionDoors.notifications.read(),
  askNotificationPermission: () => mockPermissions.fakePermissionDoors.notifications.ask(),
  createDefaultChannel: jest.fn(async () => undefined),
  setChannel: jest.fn(async () => undefined),
  setCategory: jest.fn(async () => undefined),
}))
jest.mock('../platform/permissions', () => ({ permissionDoors: mockPermissions.fakePermissionDoors }))
// What one test leaves in a field must not stand there in the next.
let mockForgetTyped = () => {}
jest.mock('../session/typed', () => {
  const typed = jest.requireActual('../session/typed')
  mockForgetTyped = typed.forgetTyped
  return typed
})
jest.mock('../theme/still', () => ({ stillFromUrl: () => false, useStill: jest.fn(() => true) }))
jest.mock('expo-router', () => mockRouter.fakeRouterModule)
jest.mock('react-native/Libraries/AppState/AppState', () => ({ default: mockActivity.fakeAppState }))

// On a busy computer a screen may take seconds to draw. A test waits for what happens, and not for a time.
// Within `waitFor`, an element that must go is `not.toBeOnTheScreen()`: each time `toBeNull()` fails, it prints the element
// with all that React knows of it, for many seconds.
jest.setTimeout(60_000)
jest.mock('@testing-library/react-native', () => {
  const library = jest.requireActual('@testing-library/react-native')
  library.configure({ asyncUtilTimeout: 30_000 })
  return library
})

beforeEach(() => {
  mockForgetTyped()
  mockService.fakeService.reset()
  mockSockets.fakeSockets.length = 0
  mockStores.fakeSecureStore.reset()
  mockStores.fakeDocuments.reset()
  mockFiles.resetFiles()
  mockAudio.resetAudio()
  mockPermissions.resetPermissions()
  mockModels.resetFakeModels()
  mockNotifications.resetNotifications()
  mockRouter.resetRouter()
  mockWebView.resetWebView()
  if (mockActivity.fakeAppState.currentState !== 'active') mockActivity.setAppActive(true)
})
