import { paths } from '@fendles/core/wire/paths'
import { IMPORT_SHORTCUT_URL, SERVER_ORIGIN } from '../../base/config/buildConfig'
import { supportsShortcuts } from '../../base/platform/supportsShortcuts'

/** The iPhone shortcut that sends notes to Fendles. Null if people must use `sendPage` instead. */
export const shortcutUrl = supportsShortcuts ? IMPORT_SHORTCUT_URL : null

/** The web page for sending notes from another device. */
export const sendPage = SERVER_ORIGIN + paths.imports.sendPage

/** Without `https://`, for people to type. */
export const sendPageWording = sendPage.replace(/^https?:\/\//, '')
