import { withoutEscapes } from '@fendles/core/values/withoutEscapes'

/** Also names the providers that libraries add to the app. */
const OWN_PROVIDER = /^content:\/\/([^/]*@)?app\.fendles(\.|\/|$)/i

/**
 * Whether another app may have handed over the file at this address. Any app can name a file of ours,
 * such as the library itself, and have it attached to a note. So a file must come from a provider of
 * another app, or lie in a folder that the share sheet writes to.
 */
export function isFromOutside(address: string, sharedFolders: readonly string[]): boolean {
  if (/^content:/i.test(address)) return !OWN_PROVIDER.test(address)
  const path = pathOf(address)
  return path !== null && sharedFolders.some((folder) => path.startsWith(`${pathOf(folder)}/`))
}

/** As the phone will read it: without escapes, steps up and a closing slash. */
function pathOf(address: string): string | null {
  const [, escaped] = /^file:\/\/(\/[^?#]*)$/i.exec(address) ?? []
  if (escaped === undefined) return null
  const steps: string[] = []
  for (const step of withoutEscapes(escaped).split('/')) {
    if (step === '..') steps.pop()
    else if (step !== '' && step !== '.') steps.push(step)
  }
  // iPhones have two names for that folder.
  return `/${steps.join('/')}`.replace(/^\/private(?=\/var\/)/, '')
}
