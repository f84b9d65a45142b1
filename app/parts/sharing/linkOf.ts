import type { ShareTarget } from '@fendles/core/wire/sharing'
import { PUBLIC_APP_ORIGIN } from '../../base/config/buildConfig'

const PATHS = { note: '/note/', fendle: '/fendles/' }

/**
 * An address that opens a note or a fendle for those who have it. Null in a build that doesn't know
 * where people open the app.
 */
export function linkOf({ kind, id }: ShareTarget, origin = PUBLIC_APP_ORIGIN): string | null {
  return origin && new URL(PATHS[kind] + encodeURIComponent(id), origin).href
}
