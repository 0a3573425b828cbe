// @ts-check
const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

const STORAGE = 'android.permission.WRITE_EXTERNAL_STORAGE'
const ANDROID_9 = '28'

/**
 * On Android 9 and older the picker opens the camera only with the storage permission, so those versions alone get
 * it. Packages declare it for later ones too: `tools:replace` overrules them.
 * @type {import('expo/config-plugins').ConfigPlugin}
 */
module.exports = (config) =>
  withAndroidManifest(config, (mod) => {
    const { manifest } = AndroidConfig.Manifest.ensureToolsAvailable(mod.modResults)
    const others = manifest['uses-permission']?.filter(({ $ }) => $['android:name'] !== STORAGE) ?? []
    const limited = {
      'android:name': STORAGE,
      'android:maxSdkVersion': ANDROID_9,
      'tools:replace': 'android:maxSdkVersion',
    }
    manifest['uses-permission'] = [...others, { $: limited }]
    return mod
  })
