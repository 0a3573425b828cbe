const { createHash } = require('node:crypto')
const { getDefaultConfig } = require('expo/metro-config')
const settings = require('./app.config')

const config = getDefaultConfig(__dirname)
// The settings are written into the transformed files, which would otherwise outlive a change of them.
config.cacheVersion = createHash('sha1').update(JSON.stringify(settings)).digest('hex')

module.exports = config
