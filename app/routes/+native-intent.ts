/** Gives the page for an address by which the phone opens the app. */
export function redirectSystemPath({ path }: { path: string }): string {
  // The share extension and Android name their library. Each share gets an id, as the page for the
  // last one may still show.
  return /^(fendles:\/\/)?\/*expo-sharing\b/.test(path) ? `/share?id=${Date.now()}` : path
}
