// @ts-check
const { withMainApplication } = require('expo/config-plugins')

/**
 * Android's HTTP client lets five requests to one host wait for an answer at a time. Those to the person's machines go
 * through the service, which gives a silent one two minutes: its polls alone would hold up every message and verdict.
 * The factory makes a client for each of several modules, and only one cache may use a folder.
 */
const MORE_REQUESTS = `
    val httpCache = okhttp3.Cache(java.io.File(cacheDir, "http-cache"), 10L * 1024 * 1024)
    com.facebook.react.modules.network.OkHttpClientProvider.setOkHttpClientFactory(
      com.facebook.react.modules.network.OkHttpClientFactory {
        com.facebook.react.modules.network.OkHttpClientProvider.createClientBuilder()
          .cache(httpCache)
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
