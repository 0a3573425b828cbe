// Runs the mobile app's unit tests on Expo's Jest preset. Sources go through babel-jest with a
// caller that names Metro and iOS, so `babel.config.js` takes its phone branch, and a further
// plugin turns `import()` into `require`. Packages named in the lookahead below are transformed
// even inside node_modules.
module.exports = {
  displayName: 'mobile',
  // Not in the shared /tmp, where another person of this computer could change it.
  cacheDirectory: '<rootDir>/../../../build/jest',
  preset: 'jest-expo',
  setupFiles: ['<rootDir>/jest.setup.js'],
  setupFilesAfterEnv: ['<rootDir>/src/testing/installFakes.ts'],
  testPathIgnorePatterns: ['/node_modules/', '<rootDir>/journeys/', '<rootDir>/phone/', '<rootDir>/dist/'],
  transform: {
    '\\.[jt]sx?$': [
      'babel-jest',
      {
        caller: { name: 'metro', bundler: 'metro', platform: 'ios' },
        plugins: [require.resolve('./jest.importAsRequire.js')],
      },
    ],
  },
  transformIgnorePatterns: [
    '/node_modules/(?!(.pnpm|react-native|@react-native|@react-native-community|expo|@expo|@expo-google-fonts|react-navigation|@react-navigation|standard-navigation|@corvane|@noble|@shopify)/?)',
  ],
}
