module.exports = (api) => {
  const isWeb = api.caller((caller) => caller?.platform === 'web')
  if (!isWeb) return { presets: ['babel-preset-expo'] }
  return {
    presets: [['babel-preset-expo', { worklets: false, reanimated: false }]],
    // A browser has one engine: the source texts that the phone's second one needs would only weigh it down.
    plugins: [['react-native-worklets/plugin', { omitNativeOnlyData: true }]],
  }
}
