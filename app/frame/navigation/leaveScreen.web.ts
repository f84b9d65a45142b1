import { type Href, router } from 'expo-router'

/** The same in a browser, where pages don't slide: nothing has to wait for them. */
export function leaveScreen(fallback: Href): void {
  if (router.canGoBack()) router.back()
  else router.replace(fallback)
}
