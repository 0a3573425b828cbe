// Plain TypeScript (packages, hub) runs in Node; the app runs on the Expo preset.
const plain = (name, folder) => ({
  displayName: name,
  cacheDirectory: '<rootDir>/../../../build/jest',
  rootDir: folder,
  testEnvironment: 'node',
  transform: {
    '\\.[jt]sx?$': ['babel-jest', { presets: ['babel-preset-expo'], babelrc: false, configFile: false }],
  },
  transformIgnorePatterns: ['/node_modules/(?!(@corvane|@noble)/)'],
})

module.exports = {
  projects: [
    '<rootDir>/src/apps/mobile',
    plain('core', '<rootDir>/src/packages/core'),
    plain('mascot', '<rootDir>/src/packages/mascot'),
    plain('hub', '<rootDir>/src/apps/hub'),
  ],
}
