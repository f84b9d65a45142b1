// biome-ignore lint/style/noRestrictedImports: this only changes the URL.
import { router } from 'expo-router'

/** Removes secrets from the page's URL, which browsers store and people copy. */
export function dropFromAddress(...parameters: string[]): void {
  const without = Object.fromEntries(parameters.map((name) => [name, undefined]))
  // The router ignores changes before the first page is rendered.
  setTimeout(() => router.setParams(without))
}
