const { join, sep } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

/** Left out of all builds without developer pages. */
const FOR_DEVELOPERS = [
  join(__dirname, 'dev') + sep,
  join(__dirname, '../client/phone-calendar/simulatedCalendar.ts'),
]
const hasDevPages = process.env.EXPO_PUBLIC_DEV_PAGES === '1'

/** Zod's error messages in all languages. The app only uses the English ones, which Zod imports separately. */
const ZOD_LANGUAGES = /\/zod\/v4\/locales\/index\.c?js$/

config.resolver.resolveRequest = (context, name, platform) => {
  // On phones, this module imports a package that isn't installed.
  if (name === 'lib0/webcrypto' && platform !== 'web') {
    return { type: 'sourceFile', filePath: join(__dirname, 'base/platform/phoneCrypto.ts') }
  }
  const found = context.resolveRequest(context, name, platform)
  const { filePath = '' } = found
  const isLeftOut =
    ZOD_LANGUAGES.test(filePath) ||
    (!hasDevPages && FOR_DEVELOPERS.some((path) => filePath.startsWith(path)))
  return isLeftOut ? { type: 'empty' } : found
}

// Runs each module when it is first used, instead of running all of them before the first page.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
})

module.exports = config
