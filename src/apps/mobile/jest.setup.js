require('react-native-gesture-handler/jestSetup')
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

jest.mock('react-native-keyboard-controller', () => require('react-native-keyboard-controller/jest'))

// Nothing has a size here: a list is told that it is 900 high and each row 100.
jest.mock('@shopify/flash-list/dist/recyclerview/utils/measureLayout', () => {
  const sized = (height) => () => ({ x: 0, y: 0, width: 400, height })
  return {
    ...jest.requireActual('@shopify/flash-list/dist/recyclerview/utils/measureLayout'),
    measureParentSize: sized(900),
    measureFirstChildLayout: sized(900),
    measureItemLayout: sized(100),
  }
})

// The phone has it, and Node does not.
const { setImmediate: afterThisTurn } = require('node:timers')
globalThis.requestIdleCallback = (work) => afterThisTurn(work)
