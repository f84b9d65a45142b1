const { readFileSync, writeFileSync } = require('node:fs')
const { join, relative } = require('node:path')
const { withXcodeProject } = require('expo/config-plugins')

const TARGET = 'expo-sharing-extension'
const SCREEN = 'SaveShareController'
const NAME_IN_PLIST = /(<key>CFBundleDisplayName<\/key>\s*<string>)[^<]*/
const SCREEN_IN_PLIST = /(<key>NSExtensionPrincipalClass<\/key>\s*<string>[^<]*\.)\w+/

/** Gives the share sheet, which `expo-sharing` makes, the app's name and its own screen. */
module.exports = (app) =>
  withXcodeProject(app, (project) => {
    const { modResults: xcode, modRequest } = project
    const folder = join(modRequest.platformProjectRoot, TARGET)
    nameTarget(xcode, app.name)
    const plist = join(folder, 'Info.plist')
    const named = replace(readFileSync(plist, 'utf8'), NAME_IN_PLIST, `$1${app.name}`)
    writeFileSync(plist, replace(named, SCREEN_IN_PLIST, `$1${SCREEN}`))

    addScreen(xcode, relative(folder, join(__dirname, `${SCREEN}.swift`)))
    return project
  })

/** Compiles our screen with theirs, which ours needs for files. */
function addScreen(xcode, path) {
  const file = xcode.addFile(path, xcode.findPBXGroupKey({ path: TARGET }))
  if (!file) return // From an earlier run.
  const phases = Object.values(xcode.hash.project.objects.PBXSourcesBuildPhase)
  const isTheirs = ({ comment }) => comment.startsWith('ShareIntoViewController.swift')
  const { files } = phases.find((phase) => phase.files?.some(isTheirs))
  file.uuid = xcode.generateUuid()
  xcode.addToPbxBuildFileSection(file)
  files.push({ value: file.uuid, comment: `${SCREEN}.swift in Sources` })
}

function nameTarget(xcode, name) {
  for (const { buildSettings } of Object.values(xcode.pbxXCBuildConfigurationSection())) {
    if (buildSettings?.INFOPLIST_KEY_CFBundleDisplayName?.includes(TARGET)) {
      buildSettings.INFOPLIST_KEY_CFBundleDisplayName = name
    }
  }
}

/** An update of the library may have changed what it writes. */
function replace(text, pattern, change) {
  if (pattern.test(text)) return text.replace(pattern, change)
  throw new Error(`The share sheet's Info.plist has no ${pattern}.`)
}
