const { readFileSync, writeFileSync } = require('node:fs')
const { join } = require('node:path')
const { withXcodeProject } = require('expo/config-plugins')

const TARGET = 'expo-sharing-extension'
const NAME_IN_PLIST = /(<key>CFBundleDisplayName<\/key>\s*<string>)[^<]*/

/** The share sheet of an iPhone would show the name of the library that makes the extension. */
module.exports = (app) =>
  withXcodeProject(app, (project) => {
    for (const { buildSettings } of Object.values(
      project.modResults.pbxXCBuildConfigurationSection(),
    )) {
      if (buildSettings?.INFOPLIST_KEY_CFBundleDisplayName?.includes(TARGET)) {
        buildSettings.INFOPLIST_KEY_CFBundleDisplayName = app.name
      }
    }
    const file = join(project.modRequest.platformProjectRoot, TARGET, 'Info.plist')
    writeFileSync(file, readFileSync(file, 'utf8').replace(NAME_IN_PLIST, `$1${app.name}`))
    return project
  })
