import { closeLayersBeforePage } from '@fendles/design/layers/closeBeforePage'

type Opening = { path: string; initial: boolean }

/** Returns the page for an address with which the phone has opened the app. Null keeps the current page. */
export function redirectSystemPath({ path, initial }: Opening): string | null {
  // On Android, the result of a single sign-on also arrives here. The page that waits for it is still open.
  if (!initial && /^(fendles:\/\/)?\/*sso-callback\b/.test(path)) return null
  closeLayersBeforePage()
  // `expo-sharing` opens the app with this address when something is shared.
  if (/^(fendles:\/\/)?\/*expo-sharing\b/.test(path)) return `/share?${freshId()}`
  if (!/^(fendles:\/\/)?\/*capture\b/.test(path)) return path
  return `${path}${path.includes('?') ? '&' : '?'}${freshId()}`
}

/** A new id for each link. Without it, opening the same address again would change nothing. */
const freshId = () => `id=${Date.now()}`
