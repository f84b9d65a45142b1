import { type Href, router } from 'expo-router'
import { slideStarting } from './slides'

/** Goes back, or to `fallback` where there is nothing to go back to: after a link from outside. */
export function leaveScreen(fallback: Href): void {
  slideStarting()
  if (router.canGoBack()) router.back()
  else router.replace(fallback)
}
