import { closeLayersBeforePage } from '@fendles/design/layers/closeBeforePage'
// biome-ignore lint/style/noRestrictedImports: this is where pages are opened.
import { type Href, router } from 'expo-router'

// All functions but `replacePage` close menus and sheets first. Otherwise the page would open behind them, and taps
// would go to the wrong place.

/** For tabs, use `openTab`. */
export function openPage(page: Href): void {
  closeLayersBeforePage()
  router.push(page)
}

/** Opens a page unless it is already the current one. */
export function openPageOnce(page: Href): void {
  closeLayersBeforePage()
  router.navigate(page)
}

/** Goes back to `page`, or replaces the current page if `page` isn't in the history. */
export function returnToPage(page: Href): void {
  closeLayersBeforePage()
  router.dismissTo(page)
}

export function replacePage(page: Href): void {
  router.replace(page)
}
