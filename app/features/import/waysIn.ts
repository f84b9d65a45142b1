import { paths } from '@fendles/core/wire/paths'
import { IMPORT_SHORTCUT_URL, SERVER_ORIGIN } from '../../base/config/buildConfig'
import { takesShortcuts } from '../../base/platform/takesShortcuts'

/** The shortcut that sends notes in. Null where none can be had: then people open the page. */
export const shortcutUrl = takesShortcuts ? IMPORT_SHORTCUT_URL : null

export const sendPage = SERVER_ORIGIN + paths.imports.sendPage

/** The same as people type it. */
export const sendPageWording = sendPage.replace(/^https?:\/\//, '')
