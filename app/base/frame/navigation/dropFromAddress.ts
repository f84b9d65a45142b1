// biome-ignore lint/style/noRestrictedImports: it opens no page.
import { router } from 'expo-router'

/** Takes secrets out of the page's address: those are remembered, copied and sent on. */
export function dropFromAddress(...parameters: string[]): void {
  const without = Object.fromEntries(parameters.map((name) => [name, undefined]))
  // The first page draws before the router follows what changes.
  setTimeout(() => router.setParams(without))
}
