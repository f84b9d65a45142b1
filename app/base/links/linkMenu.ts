import { failure } from '@fendles/core/wording/failure'
import { CopyIcon, ShareIcon } from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { copyText } from '../frame/copyText'
import { succeedsOrShowsError } from '../frame/succeedsOrShowsError'
import { canShare, shareLink } from '../platform/share-sheet/shareLink'

export function linkMenu(url: string): HoldMenuAction[] {
  const copy = { label: 'Copy link', glyph: CopyIcon, onPress: () => void copyLink(url) }
  const share = { label: 'Share', glyph: ShareIcon, onPress: () => void shareLinkOrTell(url) }
  return canShare ? [copy, share] : [copy]
}

/** An email address or phone number as people write it, without "mailto:" or "tel:". */
export function writtenLink(url: string): string {
  return url.replace(/^(?:mailto|tel):/i, '')
}

export function copyLink(url: string): Promise<void> {
  return copyText(writtenLink(url), { did: 'Link copied', object: 'that link' })
}

export async function shareLinkOrTell(url: string): Promise<void> {
  await succeedsOrShowsError(shareLink(url), failure({ verb: 'share', object: 'that link' }))
}
