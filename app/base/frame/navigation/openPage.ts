import { clearTheWay } from '@fendles/design/layers/makeWay'
// biome-ignore lint/style/noRestrictedImports: this is where pages are opened.
import { type Href, router } from 'expo-router'

// A page that opened below a menu or an unfinished note would stay unseen, and what one presses then
// would be meant for it.

/** Opens a page over the one in front. A tab is opened with `openTab`. */
export function openPage(page: Href): void {
  clearTheWay()
  router.push(page)
}

/** The same, unless that page is in front already. */
export function openPageOnce(page: Href): void {
  clearTheWay()
  router.navigate(page)
}

/** Goes back to a page that lies below, or opens it in place of the one in front. */
export function returnToPage(page: Href): void {
  clearTheWay()
  router.dismissTo(page)
}

/** Opens a page in place of the one in front, which has become another or is done. */
export function replacePage(page: Href): void {
  router.replace(page)
}
