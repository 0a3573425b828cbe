jest.mock('react-native-worklets', () => require('react-native-worklets/src/mock'))
jest.mock('react-native-reanimated', () => ({
  ...require('react-native-reanimated/mock'),
  // Style animations, which the library's own mock leaves out.
  css: { create: (styles) => styles },
  cubicBezier: (...curve) => `cubic-bezier(${curve})`,
}))

// The settings of a build, as the app reads them.
jest.mock('expo-constants', () => {
  const actual = jest.requireActual('expo-constants')
  const constants = Object.create(actual.default, { expoConfig: { value: require('./app.config') } })
  return { ...actual, __esModule: true, default: constants }
})
