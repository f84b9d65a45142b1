import { paths } from '@fendles/core/wire/paths'
import { IMPORT_SHORTCUT_URL, SERVER_ORIGIN } from '../../base/config/buildConfig'
import { takesShortcuts } from '../../base/platform/takesShortcuts'

/** The shortcut for sending notes. Null if this device has no shortcuts, so people open the page in place of it. */
export const shortcutUrl = takesShortcuts ? IMPORT_SHORTCUT_URL : null

export const sendPage = SERVER_ORIGIN + paths.imports.sendPage

/** The same address as people type it. */
export const sendPageWording = sendPage.replace(/^https?:\/\//, '')
