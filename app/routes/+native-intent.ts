import { clearTheWay } from '@fendles/design/layers/makeWay'

/** Gives the page for an address by which the phone opens the app. */
export function redirectSystemPath({ path }: { path: string }): string {
  clearTheWay()
  // The share extension and Android name their library.
  if (/^(fendles:\/\/)?\/*expo-sharing\b/.test(path)) return `/share?${freshId()}`
  if (!/^(fendles:\/\/)?\/*capture\b/.test(path)) return path
  return `${path}${path.includes('?') ? '&' : '?'}${freshId()}`
}

/** The page may still show what came last, and the same address once more would change nothing. */
const freshId = () => `id=${Date.now()}`
