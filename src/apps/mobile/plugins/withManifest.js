// @ts-check
// What the manifest needs and the app configuration has no setting for.
const { mkdirSync, writeFileSync } = require('node:fs')
const { join } = require('node:path')
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins')

const { ensureToolsAvailable, getMainActivityOrThrow, getMainApplicationOrThrow } = AndroidConfig.Manifest

/** @typedef {import('expo/config-plugins').AndroidConfig.Manifest.AndroidManifest} Manifest */

/**
 * On Android 9 and older the picker opens the camera only with the storage permission, so those versions alone get
 * it. Packages declare it for later ones too: `tools:replace` overrules them.
 * @param {Manifest} file
 */
function limitStorage({ manifest }) {
  const name = 'android.permission.WRITE_EXTERNAL_STORAGE'
  const others = manifest['uses-permission']?.filter(({ $ }) => $['android:name'] !== name) ?? []
  const $ = { 'android:name': name, 'android:maxSdkVersion': '28', 'tools:replace': 'android:maxSdkVersion' }
  manifest['uses-permission'] = [...others, { $ }]
}

/**
 * A store takes a permission as the demand for its hardware, and would hide the app from a tablet without it.
 * @param {Manifest} file
 */
function demandNoHardware({ manifest }) {
  manifest['uses-feature'] = ['camera', 'camera.autofocus', 'microphone'].map((name) => ({
    $: { 'android:name': `android.hardware.${name}`, 'android:required': 'false' },
  }))
}

/**
 * The app crops no picture, copies none, takes one shared text at a time and never asks which browsers there are.
 * @param {Manifest} file
 */
function dropUnused(file) {
  /** @param {string} name */
  const removed = (name) => ({ $: { 'android:name': name, 'tools:node': 'remove' } })
  const main = getMainActivityOrThrow(file)
  main['intent-filter'] = main['intent-filter']?.filter(
    ({ action }) => action?.[0]?.$['android:name'] !== 'android.intent.action.SEND_MULTIPLE',
  )
  Object.assign(getMainApplicationOrThrow(file), {
    activity: [
      main,
      removed('com.canhub.cropper.CropImageActivity'),
      removed('expo.modules.imagepicker.ExpoCropImageActivity'),
    ],
    provider: [removed('expo.modules.clipboard.ClipboardFileProvider')],
  })
  file.manifest.queries = []
}

/**
 * At these changes Android would rebuild the window, without what was typed in it. Many keyboards announce their arrow
 * keys as a change of "navigation". React Native lays its texts out anew for another font size, and nothing is drawn by
 * the phone's language. "density" is left out: what stands on the screen would keep the sizes of the old one.
 */
const OUTLASTED = ['navigation', 'fontScale', 'locale', 'layoutDirection']

/** @param {Manifest} file */
function outlastChanges(file) {
  const { $ } = getMainActivityOrThrow(file)
  const changes = new Set([...($['android:configChanges']?.split('|') ?? []), ...OUTLASTED])
  $['android:configChanges'] = [...changes].join('|')
}

// From Android 12 on, `allowBackup` no longer holds for the move to a new phone.
const NOTHING = ['root', 'file', 'database', 'sharedpref', 'external']
  .map((domain) => `<exclude domain="${domain}" path="."/>`)
  .join('')
const NO_COPIES = `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
  <cloud-backup>${NOTHING}</cloud-backup>
  <device-transfer>${NOTHING}</device-transfer>
</data-extraction-rules>
`

/** @type {import('expo/config-plugins').ConfigPlugin} */
const withNoCopiesFile = (config) =>
  withDangerousMod(config, [
    'android',
    (mod) => {
      const folder = join(mod.modRequest.platformProjectRoot, 'app/src/main/res/xml')
      mkdirSync(folder, { recursive: true })
      writeFileSync(join(folder, 'no_copies.xml'), NO_COPIES)
      return mod
    },
  ])

/** @type {import('expo/config-plugins').ConfigPlugin} */
module.exports = (config) =>
  withAndroidManifest(withNoCopiesFile(config), (mod) => {
    const file = ensureToolsAvailable(mod.modResults)
    for (const change of [limitStorage, demandNoHardware, dropUnused, outlastChanges]) change(file)
    Object.assign(getMainApplicationOrThrow(file).$, {
      'android:dataExtractionRules': '@xml/no_copies',
      // Both languages read from the left. On a phone set to Arabic, code and the canvas would be mirrored.
      'android:supportsRtl': 'false',
    })
    return mod
  })
