const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

config.resolver.assetExts.push('wasm')

// SQLite names its neighbouring files as if they were packages.
config.resolver.resolveRequest = (context, name, platform) =>
  context.resolveRequest(context, /^sqlite3-.*\.m?js$/.test(name) ? `./${name}` : name, platform)

// These are written into the transformed files, so a build with others must not find those files in the cache.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
config.cacheVersion = JSON.stringify([settings, require('./app.json'), require('./package.json').version])

module.exports = config
