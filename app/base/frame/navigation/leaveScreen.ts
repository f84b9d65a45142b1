import { layersChanged } from '@fendles/design/layers/strayTap'
// biome-ignore lint/style/noRestrictedImports: this is where pages are left.
import { type Href, router } from 'expo-router'
import { pageSliding } from './pageSliding'

/** Opens `fallback` if there is no history, for example after following an external link. */
export function leaveScreen(fallback: Href): void {
  pageSliding()
  // Ignores the second tap of a double tap on "Back", which would also leave the next page.
  layersChanged()
  if (router.canGoBack()) router.back()
  else router.replace(fallback)
}
