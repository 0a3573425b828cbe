// @ts-check
const { withMainApplication } = require('expo/config-plugins')

/**
 * Android's HTTP client lets five requests to one host wait for an answer at a time. Those to the person's machines go
 * through the service, which gives a silent one two minutes: its polls alone would hold up every message and verdict.
 */
const MORE_REQUESTS = `
    com.facebook.react.modules.network.OkHttpClientProvider.setOkHttpClientFactory(
      com.facebook.react.modules.network.OkHttpClientFactory {
        com.facebook.react.modules.network.OkHttpClientProvider.createClientBuilder(this)
          .dispatcher(okhttp3.Dispatcher().apply { maxRequestsPerHost = 20 })
          .build()
      }
    )`

const START = '\n    super.onCreate()'

/** @type {import('expo/config-plugins').ConfigPlugin} */
module.exports = (config) =>
  withMainApplication(config, (mod) => {
    const { contents } = mod.modResults
    if (!contents.includes(START)) throw new Error('MainApplication.kt has no place for the HTTP client')
    if (!contents.includes(MORE_REQUESTS))
      mod.modResults.contents = contents.replace(START, START + MORE_REQUESTS)
    return mod
  })
