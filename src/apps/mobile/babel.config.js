module.exports = (api) => {
  const isWeb = api.caller((caller) => caller?.platform === 'web')
  if (!isWeb) return { presets: ['babel-preset-expo'] }
  return {
    presets: [['babel-preset-expo', { worklets: false, reanimated: false }]],
    // Only the phone runs worklets in a second engine: the web build leaves out their source texts.
    plugins: [['react-native-worklets/plugin', { omitNativeOnlyData: true }]],
    // The router takes React Native for the web by its index, which would run every component at the start. Each
    // one runs when it is first used instead, as on the phone.
    overrides: [
      {
        test: (file) => /react-native-web[/\\]dist[/\\]index\.js$/.test(file ?? ''),
        plugins: [['@babel/plugin-transform-modules-commonjs', { lazy: () => true }]],
      },
    ],
  }
}
