const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

config.resolver.resolveRequest = (context, name, platform) => {
  // On phones this module asks for a package that no longer exists.
  if (name === 'lib0/webcrypto' && platform !== 'web') {
    return { type: 'sourceFile', filePath: join(__dirname, 'base/platform/phoneCrypto.ts') }
  }
  return context.resolveRequest(context, name, platform)
}

// A module runs when something of it is first used, not all of them before the first page.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
})

module.exports = config
