import { closeLayersBeforePage } from '@fendles/design/layers/closeBeforePage'

type Opening = { path: string; initial: boolean }

/** Gives the page for an address by which the phone opens the app. Null: it stays where it is. */
export function redirectSystemPath({ path, initial }: Opening): string | null {
  // On Android, the answer of a single sign-on also comes this way. Who waits for it is still there.
  if (!initial && /^(fendles:\/\/)?\/*sso-callback\b/.test(path)) return null
  closeLayersBeforePage()
  // The share extension and Android name their library.
  if (/^(fendles:\/\/)?\/*expo-sharing\b/.test(path)) return `/share?${freshId()}`
  if (!/^(fendles:\/\/)?\/*capture\b/.test(path)) return path
  return `${path}${path.includes('?') ? '&' : '?'}${freshId()}`
}

/** The page may still show what came last, and the same address once more would change nothing. */
const freshId = () => `id=${Date.now()}`
