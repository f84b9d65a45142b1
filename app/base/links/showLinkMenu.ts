import { urlHost } from '@fendles/core/links/webAddress'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { linkMenu, writtenLink } from './linkMenu'
import { openLink } from './openLink'

/** Shown for a long press on a link in a note's text. */
export function showLinkMenu(url: string): void {
  const others = linkMenu(url).map(({ label, onPress }) => ({ label, run: onPress }))
  const open = { label: 'Open', run: () => openLink(url) }
  showActionMenu([open, ...others], { title: urlHost(url) ?? writtenLink(url) })
}
