import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { CopyIcon, ShareIcon } from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { setStringAsync } from 'expo-clipboard'
import { showMessage } from '../frame/appMessage'
import { canShare, shareLink } from '../platform/shareLink'

/** What holding a link offers. */
export function linkMenu(url: string): HoldMenuAction[] {
  const copy = { label: 'Copy link', glyph: CopyIcon, onPress: () => void copyLink(url) }
  const share = { label: 'Share', glyph: ShareIcon, onPress: () => void handOn(url) }
  return canShare ? [copy, share] : [copy]
}

export async function copyLink(url: string): Promise<void> {
  try {
    await setStringAsync(url)
    showMessage({ kind: 'receipt', text: receipt({ did: 'Link copied' }) })
  } catch {
    showMessage({ kind: 'failure', text: failure({ verb: 'copy', object: 'that link' }) })
  }
}

async function handOn(url: string): Promise<void> {
  try {
    await shareLink(url)
  } catch {
    showMessage({ kind: 'failure', text: failure({ verb: 'share', object: 'that link' }) })
  }
}
