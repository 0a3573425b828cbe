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
    prod: 'm.corvane.example',
    staging: 'm.staging.corvane.example',
    dev: 'm.dev.corvane.example',
    devPreview: 'preview.m.dev.corvane.example',
  },
  stagingDomain: 'staging.corvane.example',
  siteOrigin: env('CORVANE_SITE_ORIGIN', 'https://corvane.example'),
  apiTokenPrefix: 'crvapi_',
  demoOrigin: 'https://edge.corvane.invalid',
  stunServers: env('CORVANE_STUN', 'stun:a.stun.example:3478 stun:b.stun.example:19302').split(' '),
  androidVersionCode: ANDROID_VERSION_CODE,
  pushProjectId: env('CORVANE_PUSH_PROJECT', ''),
}

// Built into the app, so that the phone need not load them at start.
const FONTS = [
  'manrope/500Medium/Manrope_500Medium',
  'manrope/600SemiBold/Manrope_600SemiBold',
  'manrope/700Bold/Manrope_700Bold',
  'manrope/800ExtraBold/Manrope_800ExtraBold',
  'jetbrains-mono/400Regular/JetBrainsMono_400Regular',
  'jetbrains-mono/500Medium/JetBrainsMono_500Medium',
  'jetbrains-mono/700Bold/JetBrainsMono_700Bold',
].map((file) => require.resolve(`@expo-google-fonts/${file}.ttf`))

/** @type {import('expo/config').ExpoConfig} */
module.exports = {
  name: 'Corvane',
  slug: 'corvane',
  version: VERSION,
  scheme: ['corvane', 'corvane-mobile', 'corvane-dev', 'corvane-staging'],
  orientation: 'default',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  backgroundColor: '#0f1216',
  platforms: ['android', 'web'],
  android: {
    package: 'example.corvane.mobile',
    versionCode: ANDROID_VERSION_CODE,
    adaptiveIcon: { foregroundImage: './assets/adaptive-icon.png', backgroundColor: '#f2bb25' },
  },
  web: { output: 'single', bundler: 'metro', favicon: './assets/favicon.png' },
  plugins: [
    ['expo-router', { root: './routes', asyncRoutes: { web: true, default: false } }],
    ['expo-font', { fonts: FONTS }],
    'expo-secure-store',
    ['expo-splash-screen', { image: './assets/splash.png', imageWidth: 160, backgroundColor: '#0f1216' }],
    [
      'expo-camera',
      { cameraPermission: 'Corvane scans the QR code that your computer shows.', recordAudioAndroid: false },
    ],
  ],
  experiments: { reactCompiler: true },
  extra,
}
