// @ts-check
// Every setting of a build. The host names are reserved ones: whoever ships the app sets real ones through
// the environment. Plain JavaScript, because the bundler's tools read this file as it stands.

const VERSION = '0.1.0'
const ANDROID_VERSION_CODE = 1

/** @param {string} name @param {string} otherwise */
const env = (name, otherwise) => process.env[name] || otherwise

/** @type {import('./src/platform/settings').BuildSettings} */
const extra = {
  appOrigin: env('CORVANE_APP_ORIGIN', ''),
  releaseEnv: env('CORVANE_RELEASE', 'prod'),
  appOrigins: {
    prod: env('CORVANE_PROD_ORIGIN', 'https://app.corvane.example'),
    staging: env('CORVANE_STAGING_ORIGIN', 'https://app.staging.corvane.example'),
    dev: env('CORVANE_DEV_ORIGIN', 'https://app.dev.corvane.example'),
  },
  mobileHosts: {
    prod: env('CORVANE_PROD_MOBILE_HOST', 'm.corvane.example'),
    staging: env('CORVANE_STAGING_MOBILE_HOST', 'm.staging.corvane.example'),
    dev: env('CORVANE_DEV_MOBILE_HOST', 'm.dev.corvane.example'),
    devPreview: env('CORVANE_PREVIEW_MOBILE_HOST', 'preview.m.dev.corvane.example'),
  },
  stagingDomain: env('CORVANE_STAGING_DOMAIN', 'staging.corvane.example'),
  siteOrigin: env('CORVANE_SITE_ORIGIN', 'https://corvane.example'),
  productDomain: env('CORVANE_DOMAIN', 'corvane.example'),
  storeDomain: env('CORVANE_STORE_DOMAIN', 'bokostore.example'),
  staffMailDomain: env('CORVANE_STAFF_MAIL_DOMAIN', 'staff.corvane.example'),
  apiTokenPrefix: 'crvapi_',
  demoOrigin: 'https://edge.corvane.invalid',
  stunServers: env('CORVANE_STUN', 'stun:a.stun.example:3478 stun:b.stun.example:19302').split(' '),
  storeOrigins: {
    prod: env('CORVANE_PROD_STORE_ORIGIN', ''),
    staging: env('CORVANE_STAGING_STORE_ORIGIN', ''),
    dev: env('CORVANE_DEV_STORE_ORIGIN', ''),
  },
  models: {
    downloadHost: env('CORVANE_DOWNLOAD_HOST', 'dl.corvane.example'),
    hubOrigin: env('CORVANE_MODEL_HUB_ORIGIN', 'https://huggingface.co'),
    registryKeys: env('CORVANE_REGISTRY_KEYS', '').split(' ').filter(Boolean),
    taskAdapterSha256: env('CORVANE_TASK_ADAPTER_SHA256', '0'.repeat(64)).toLowerCase(),
  },
  pocket: {
    githubHost: env('CORVANE_GITHUB_HOST', 'github.com'),
    exampleRepo: env('CORVANE_POCKET_EXAMPLE_REPO', 'https://git.corvane.example/corvane/worker-examples'),
    exampleEntry: env('CORVANE_POCKET_EXAMPLE_ENTRY', 'blog/src/index.ts'),
  },
  gatewayHost: env('CORVANE_GATEWAY_HOST', 'corvane-gateway'),
  appleHosts: {
    testFlight: env('CORVANE_TESTFLIGHT_HOST', 'testflight.apple.com'),
    appStore: env('CORVANE_APP_STORE_HOST', 'apps.apple.com'),
  },
  androidVersionCode: ANDROID_VERSION_CODE,
  pushProjectId: env('CORVANE_PUSH_PROJECT', ''),
}

// Built into the app, so that the phone need not load them at start.
const FONTS = [
  ...['500Medium', '600SemiBold', '700Bold', '800ExtraBold'].map((cut) =>
    require.resolve(`@expo-google-fonts/manrope/${cut}/Manrope_${cut}.ttf`),
  ),
  ...['400Regular', '500Medium', '700Bold'].map((cut) => `./assets/fonts/JetBrainsMono_${cut}.ttf`),
]

// Android hands over their links once each host serves /.well-known/assetlinks.json with the app's signing key.
const LINK_HOSTS = [
  ...Object.values(extra.appOrigins).map((origin) => new URL(origin).hostname),
  ...[extra.mobileHosts.prod, extra.mobileHosts.staging, extra.mobileHosts.dev],
]

// The project's template and the packages' own libraries ask for these.
const UNUSED_PERMISSIONS = [
  'android.permission.SYSTEM_ALERT_WINDOW',
  'android.permission.READ_EXTERNAL_STORAGE',
  // The secure store can ask for a fingerprint.
  'android.permission.USE_BIOMETRIC',
  'android.permission.USE_FINGERPRINT',
  // Notifications can tell where an install came from, and put a number on the icon in each maker's launcher.
  'com.google.android.finsky.permission.BIND_GET_INSTALL_REFERRER_SERVICE',
  'android.permission.READ_APP_BADGE',
  ...Object.entries({
    'com.anddoes.launcher': ['UPDATE_COUNT'],
    'com.htc.launcher': ['READ_SETTINGS', 'UPDATE_SHORTCUT'],
    'com.huawei.android.launcher': ['CHANGE_BADGE', 'READ_SETTINGS', 'WRITE_SETTINGS'],
    'com.majeur.launcher': ['UPDATE_BADGE'],
    'com.oppo.launcher': ['READ_SETTINGS', 'WRITE_SETTINGS'],
    'com.sec.android.provider.badge': ['READ', 'WRITE'],
    'com.sonyericsson.home': ['BROADCAST_BADGE'],
    'com.sonymobile.home': ['PROVIDER_INSERT_BADGE'],
    'me.everything.badger': ['BADGE_COUNT_READ', 'BADGE_COUNT_WRITE'],
  }).flatMap(([launcher, names]) => names.map((name) => `${launcher}.permission.${name}`)),
]

/** @type {import('expo/config').ExpoConfig} */
module.exports = {
  name: 'Corvane',
  slug: 'corvane',
  version: VERSION,
  // One text, as other packages expect it; the app also hears the schemes in `intentFilters`.
  scheme: 'corvane',
  orientation: 'default',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  backgroundColor: '#0f1216',
  platforms: ['android', 'web'],
  android: {
    package: 'example.corvane.mobile',
    versionCode: ANDROID_VERSION_CODE,
    adaptiveIcon: {
      foregroundImage: './assets/adaptive-icon.png',
      monochromeImage: './assets/adaptive-icon.png',
      backgroundColor: '#f2bb25',
    },
    intentFilters: [
      {
        action: 'VIEW',
        category: ['BROWSABLE', 'DEFAULT'],
        data: ['corvane-mobile', 'corvane-dev', 'corvane-staging'].map((scheme) => ({ scheme })),
      },
      {
        action: 'VIEW',
        autoVerify: true,
        category: ['BROWSABLE', 'DEFAULT'],
        data: LINK_HOSTS.map((host) => ({ scheme: 'https', host, pathPrefix: '/link/' })),
      },
    ],
    // Push reaches Android through Firebase, whose file names the project.
    googleServicesFile: process.env.CORVANE_GOOGLE_SERVICES_FILE || undefined,
    // Without it, Android may let a reminder ring late.
    permissions: ['android.permission.SCHEDULE_EXACT_ALARM'],
    blockedPermissions: UNUSED_PERMISSIONS,
    // A copy would carry the texts of reminders away, and tell a new phone that it has asked for its permissions.
    allowBackup: false,
  },
  web: { output: 'single', bundler: 'metro', favicon: './assets/favicon.png' },
  plugins: [
    // The first in this list has the last word.
    './plugins/withManifest',
    './plugins/withMoreRequests',
    './plugins/withWindow',
    ['expo-router', { root: './routes', sitemap: false, asyncRoutes: { web: true, default: false } }],
    ['expo-font', { fonts: FONTS }],
    ['expo-secure-store', { configureAndroidBackup: false }],
    // The status bar draws only an icon's outline, which for the app's own icon is a blank disc.
    [
      'expo-notifications',
      { icon: './assets/notification-icon.png', color: '#f2bb25', defaultChannel: 'default' },
    ],
    'llama.rn',
    // The runtime of the phone's models has 64-bit libraries only. A computer's pocket door on the local network
    // speaks plain HTTP, at an address that no list can name beforehand.
    [
      'expo-build-properties',
      { android: { buildArchs: ['arm64-v8a', 'x86_64'], usesCleartextTraffic: true } },
    ],
    ['expo-audio', { enableBackgroundPlayback: false }],
    'expo-image-picker',
    // Puts the app into the share sheet of other apps, for links and text.
    ['expo-sharing', { android: { enabled: true, singleShareMimeTypes: ['text/plain'] } }],
    ['expo-splash-screen', { image: './assets/splash.png', imageWidth: 160, backgroundColor: '#0f1216' }],
    [
      'expo-camera',
      { cameraPermission: 'Corvane scans the QR code that your computer shows.', recordAudioAndroid: false },
    ],
  ],
  experiments: { reactCompiler: true },
  extra,
}
