// biome-ignore lint/style/noRestrictedImports: this is where pages are left.
import { type Href, router } from 'expo-router'
import { pageSliding } from './pageSliding'

/** Opens `fallback` if there is no history, for example after following an external link. */
export function leaveScreen(fallback: Href): void {
  pageSliding()
  if (router.canGoBack()) router.back()
  else router.replace(fallback)
}
