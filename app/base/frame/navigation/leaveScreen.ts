// biome-ignore lint/style/noRestrictedImports: this is where pages are left.
import { type Href, router } from 'expo-router'
import { pageSliding } from './pageSliding'

/** Goes back, or to `fallback` where there is nothing to go back to: after a link from outside. */
export function leaveScreen(fallback: Href): void {
  pageSliding()
  if (router.canGoBack()) router.back()
  else router.replace(fallback)
}
