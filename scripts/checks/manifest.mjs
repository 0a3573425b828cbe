import { createRequire } from 'node:module'
import { join } from 'node:path'

const SCHEMES = ['corvane', 'corvane-mobile', 'corvane-dev', 'corvane-staging']
const BLOCKED = ['SYSTEM_ALERT_WINDOW', 'READ_EXTERNAL_STORAGE']

/** What the manifest of the generated Android project in `project` lacks, as sentences. */
export async function manifestFaults(project) {
  const require = createRequire(join(project, 'package.json'))
  const { Manifest } = require('expo/config-plugins').AndroidConfig
  const { appOrigins, mobileHosts } = require('./app.config.js').extra
  const file = await Manifest.readAndroidManifestAsync(
    join(project, 'android/app/src/main/AndroidManifest.xml'),
  )

  const links = Manifest.getMainActivityOrThrow(file)['intent-filter'].flatMap(({ $, data = [] }) =>
    data.map((entry) => ({ ...$, ...entry.$ })),
  )
  const opens = (wanted) =>
    links.some((link) => Object.entries(wanted).every(([name, value]) => link[`android:${name}`] === value))
  const takesSharedText = Manifest.getMainActivityOrThrow(file)['intent-filter'].some(
    ({ action = [], data = [] }) =>
      action.some(({ $ }) => $['android:name'] === 'android.intent.action.SEND') &&
      data.some(({ $ }) => $['android:mimeType'] === 'text/plain'),
  )
  const hosts = ['prod', 'staging', 'dev'].flatMap((env) => [
    new URL(appOrigins[env]).hostname,
    mobileHosts[env],
  ])
  const isBlocked = (name) =>
    file.manifest['uses-permission'].some(
      ({ $ }) => $['android:name'] === `android.permission.${name}` && $['tools:node'] === 'remove',
    )

  const asksFor = (name) =>
    !isBlocked(name) &&
    file.manifest['uses-permission'].some(({ $ }) => $['android:name'] === `android.permission.${name}`)

  const storage = file.manifest['uses-permission'].filter(
    ({ $ }) => $['android:name'] === 'android.permission.WRITE_EXTERNAL_STORAGE',
  )
  const storageEndsAtAndroid9 = storage.length === 1 && storage[0].$['android:maxSdkVersion'] === '28'

  const mayUsePlainHttp =
    Manifest.getMainApplicationOrThrow(file).$['android:usesCleartextTraffic'] === 'true'

  return [
    ...(mayUsePlainHttp ? [] : ['the app cannot reach a computer on the local network']),
    ...(storageEndsAtAndroid9 ? [] : ['the storage permission is not there for Android 9 and older alone']),
    ...(asksFor('RECORD_AUDIO') ? [] : ['the app may not ask for the microphone']),
    ...(asksFor('SCHEDULE_EXACT_ALARM') ? [] : ['reminders may not ring on the minute']),
    ...SCHEMES.filter((scheme) => !opens({ scheme })).map(
      (scheme) => `${scheme}: links do not reach the app`,
    ),
    ...hosts
      .filter((host) => !opens({ scheme: 'https', host, pathPrefix: '/link/', autoVerify: 'true' }))
      .map((host) => `https://${host}/link/ does not reach the app`),
    ...(takesSharedText ? [] : ['text that another app shares does not reach the app']),
    ...BLOCKED.filter((name) => !isBlocked(name)).map((name) => `the permission ${name} is not blocked`),
  ]
}
