const { cacheDirectory, transformIgnorePatterns } = require('../jest.config')

// The whole app as the phone's bundler sees it: Android's files, compiled components, no fakes above the device.
module.exports = {
  displayName: 'phone',
  // The app's polls and sockets outlive its last screen, as they do on a phone.
  forceExit: true,
  rootDir: '..',
  cacheDirectory,
  preset: 'jest-expo/android',
  testMatch: ['<rootDir>/phone/*.test.tsx'],
  setupFiles: ['<rootDir>/phone/network.js', '<rootDir>/jest.setup.js', '<rootDir>/phone/device.js'],
  transformIgnorePatterns,
  transform: {
    '\\.[jt]sx?$': [
      'babel-jest',
      {
        caller: { name: 'metro', bundler: 'metro', platform: 'android', supportsReactCompiler: true },
        plugins: [require.resolve('../jest.importAsRequire.js')],
      },
    ],
  },
}
