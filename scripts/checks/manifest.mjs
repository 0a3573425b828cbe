/*
 * Compares the manifests of an Android project with the lists below and gives each difference as a
 * sentence, so an empty list means that none was found. `manifestFaults` reads the project's own
 * manifest first and then those of the linked packages, and the order matters: the application,
 * the main activity and its links are taken from the first file alone. Permissions and components
 * are gathered from all files, less those marked as removed. Names are compared both ways, for
 * what is undeclared and for what is missing.
 */
import { execFile } from 'node:child_process'
import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { bin } from '../tools.mjs'

/**
 * Each needs a link filter on the main activity. A scheme that the manifest has beyond these is
 * not reported.
 */
const SCHEMES = ['corvane', 'corvane-mobile', 'corvane-dev', 'corvane-staging']

/**
 * All that the app's manifest and those of its packages declare together, by the last word of each name. Libraries
 * that only Gradle fetches cannot be read here: push adds ACCESS_NETWORK_STATE, WAKE_LOCK and its own RECEIVE, and
 * app.config.js blocks what the others are known to ask for.
 */
const DECLARED = {
  'uses-permission': {
    CAMERA: 'pairing codes and photos',
    INTERNET: 'the service',
    MODIFY_AUDIO_SETTINGS: 'the switch between recording and playing',
    POST_NOTIFICATIONS: 'push and reminders',
    RECEIVE_BOOT_COMPLETED: 'reminders after a restart',
    RECORD_AUDIO: 'dictation and voice notes',
    SCHEDULE_EXACT_ALARM: 'reminders on the minute',
    VIBRATE: 'a ringing call',
    WRITE_EXTERNAL_STORAGE: 'the camera up to Android 9',
  },
  activity: {
    MainActivity: 'the app',
    FullscreenPlayerActivity: 'a video over the whole window',
    NotificationForwarderActivity: 'a tap on a notification',
  },
  service: {
    ExpoFirebaseMessagingService: 'push',
    ModuleDependencies: 'the photo picker on older phones',
    TaskJobService: 'the buttons of a notification',
  },
  receiver: { NotificationsService: 'reminders', TaskBroadcastReceiver: 'the buttons of a notification' },
  provider: {
    FileSystemFileProvider: 'the file system package',
    ImagePickerFileProvider: 'a photo from the camera',
    RNCWebViewFileProvider: 'a file that a web page asks for',
    SharingFileProvider: 'sharing a file',
  },
  action: { MAIN: 'the launcher', VIEW: 'links', SEND: 'text that another app shares' },
}

/**
 * "android.permission.CAMERA" gives "CAMERA", and ".MainActivity" gives "MainActivity". Names that
 * differ only before the last dot count as one, and an entry without a name throws.
 */
const nameOf = ({ $ }) => $['android:name'].split('.').pop()

/** The manifest files of the packages that are linked into the app. */
async function linkedManifests(app) {
  // A command that fails or prints no JSON rejects, so the check breaks off rather than pass with
  // fewer manifests.
  const ask = async (command) => {
    const args = [command, '--platform', 'android', '--json']
    return JSON.parse((await promisify(execFile)(bin('expo-modules-autolinking'), args, { cwd: app })).stdout)
  }
  // The two answers differ in shape: a module may bring several Android projects, a dependency has
  // one.
  const [{ modules }, { dependencies }] = await Promise.all([ask('resolve'), ask('react-native-config')])
  return [
    ...modules.flatMap(({ projects }) => projects),
    ...Object.values(dependencies).map(({ platforms }) => platforms.android),
  ]
    .map(({ sourceDir }) => join(sourceDir, 'src/main/AndroidManifest.xml'))
    .filter(existsSync)
}

/** The entries of one kind that are left once the manifests are merged. */
function merged(files, kind) {
  // Permissions stand right under the manifest, services and the like inside its application. A
  // file with neither adds nothing.
  const all = files.flatMap(({ manifest }) => manifest?.[kind] ?? manifest?.application?.[0][kind] ?? [])
  // One mark in any file takes the name out of all of them, the marked entry included.
  const removed = all.filter(({ $ }) => $['tools:node'] === 'remove').map(nameOf)
  return all.filter((entry) => !removed.includes(nameOf(entry)))
}

function differences(kind, entries) {
  // Several packages may ask for the same permission; the set keeps that to one sentence.
  const names = new Set(entries.map(nameOf))
  return [
    ...[...names].filter((name) => !(name in DECLARED[kind])).map((name) => `nothing needs ${kind} ${name}`),
    ...Object.entries(DECLARED[kind])
      .filter(([name]) => !names.has(name))
      .map(([name, need]) => `${kind} ${name} is missing, for ${need}`),
  ]
}

/** What the Android project in `project`, written for the app in `app`, lacks or has too much, as sentences. */
export async function manifestFaults(project, app) {
  // Resolves from the project's folder, so its own Expo and app.config.js are used.
  const require = createRequire(join(project, 'package.json'))
  const { AndroidConfig, XML } = require('expo/config-plugins')
  const { appOrigins, mobileHosts } = require('./app.config.js').extra
  const main = join(project, 'android/app/src/main')
  const paths = [join(main, 'AndroidManifest.xml'), ...(await linkedManifests(app))]
  const files = await Promise.all(paths.map((path) => XML.readXMLAsync({ path })))
  const application = AndroidConfig.Manifest.getMainApplicationOrThrow(files[0])
  const filters = AndroidConfig.Manifest.getMainActivityOrThrow(files[0])['intent-filter']

  // Each data element becomes one link that also carries its filter's attributes, such as
  // autoVerify. Filters without data, like the launcher's, give none.
  const links = filters.flatMap(({ $, data = [] }) => data.map((entry) => ({ ...$, ...entry.$ })))
  // All wanted attributes must stand on the same link; further ones do no harm, so { scheme } also
  // matches a link that names a host.
  const takes = (wanted) =>
    links.some((link) => Object.entries(wanted).every(([name, value]) => link[`android:${name}`] === value))
  const hosts = ['prod', 'staging', 'dev'].flatMap((env) => [
    new URL(appOrigins[env]).hostname,
    mobileHosts[env],
  ])
  // Actions come from the main activity only, so those of packages do not count.
  const entries = (kind) =>
    kind === 'action' ? filters.flatMap(({ action }) => action) : merged(files, kind)
  // The first match wins, so the project's own value goes before a package's. A missing entry or
  // attribute gives undefined, which fails the comparisons below.
  const setting = (kind, name, key) => entries(kind).find((one) => nameOf(one) === name)?.$[`android:${key}`]
  // Gives a list, so that a check that holds adds nothing when spread.
  const unless = (holds, fault) => (holds ? [] : [fault])

  // Attributes are compared as strings, since XML has no booleans or numbers. The main activity
  // may be exported because the launcher must open it.
  return [
    ...Object.keys(DECLARED).flatMap((kind) => differences(kind, entries(kind))),
    ...['activity', 'service', 'receiver', 'provider']
      .flatMap(entries)
      .filter((entry) => entry.$['android:exported'] === 'true' && nameOf(entry) !== 'MainActivity')
      .map((entry) => `other apps can reach ${nameOf(entry)}`),
    ...SCHEMES.flatMap((scheme) => unless(takes({ scheme }), `${scheme}: links do not reach the app`)),
    ...hosts.flatMap((host) =>
      unless(
        takes({ scheme: 'https', host, pathPrefix: '/link/', autoVerify: 'true' }),
        `https://${host}/link/ does not reach the app`,
      ),
    ),
    ...unless(takes({ mimeType: 'text/plain' }), 'text that another app shares does not reach the app'),
    ...unless(
      application.$['android:usesCleartextTraffic'] === 'true',
      'the app cannot reach a computer on the local network',
    ),
    ...unless(
      setting('uses-permission', 'WRITE_EXTERNAL_STORAGE', 'maxSdkVersion') === '28',
      'the storage permission is not there for Android 9 and older alone',
    ),
    ...['camera', 'autofocus', 'microphone'].flatMap((name) =>
      unless(
        setting('uses-feature', name, 'required') === 'false',
        `a device needs a ${name} to get the app`,
      ),
    ),
    ...unless(
      application.$['android:allowBackup'] === 'false' &&
        application.$['android:dataExtractionRules'] === '@xml/no_copies' &&
        existsSync(join(main, 'res/xml/no_copies.xml')),
      "the app's data may be copied off the device",
    ),
    ...unless(setting('meta-data', 'default_notification_icon', 'resource'), 'notifications have no icon'),
  ]
}
