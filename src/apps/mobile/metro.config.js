const { createHash } = require('node:crypto')
const { mkdirSync } = require('node:fs')
const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')
const settings = require('./app.config')
const { writeSandboxPage } = require('./sandbox/bundle')

// Here, because every way to make the app (the development server, an export, Gradle) reads this file.
writeSandboxPage()

const config = getDefaultConfig(__dirname)
// The settings and the place of the routes are written into the transformed files, which every copy of the project
// on a machine shares: without both in the key, one would be built with the settings or the screens of another.
config.cacheVersion = createHash('sha1')
  .update(JSON.stringify([settings, __dirname]))
  .digest('hex')

// Not in the shared /tmp, where another person of this computer could put code of theirs into the app.
const cache = join(__dirname, '../../../build/metro')
mkdirSync(cache, { recursive: true })
config.cacheStores = ({ FileStore }) => [new FileStore({ root: cache })]
config.fileMapCacheDirectory = cache

config.resolver.assetExts.push('woff2')
config.transformer.asyncRequireModulePath = require.resolve('./asyncRequire')

module.exports = config
