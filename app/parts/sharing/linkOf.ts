import type { ShareTarget } from '@fendles/core/wire/sharing'
import { PUBLIC_APP_ORIGIN } from '../../base/config/buildConfig'

const PATHS = { note: '/note/', fendle: '/fendles/' }

/** A link that opens a note or fendle for everybody with access. Null in builds without a configured web address. */
export function linkOf({ kind, id }: ShareTarget, origin = PUBLIC_APP_ORIGIN): string | null {
  return origin && new URL(PATHS[kind] + encodeURIComponent(id), origin).href
}
