import { withoutEscapes } from '@fendles/core/values/withoutEscapes'

/** The app's own content providers, including those that npm packages add. */
const OWN_PROVIDER = /^content:\/\/([^/]*@)?app\.fendles(\.|\/|$)/i

/**
 * Whether another app may have provided the file at this address. Any app can pass the path of one of our own files,
 * such as the library's database, to have it attached to a note. So a file must come from another app's provider, or
 * be in a folder that the share sheet writes to.
 */
export function isFromOutside(address: string, sharedFolders: readonly string[]): boolean {
  if (/^content:/i.test(address)) return !OWN_PROVIDER.test(address)
  const path = normalizedPathOf(address)
  return (
    path !== null && sharedFolders.some((folder) => path.startsWith(`${normalizedPathOf(folder)}/`))
  )
}

function normalizedPathOf(address: string): string | null {
  const [, escaped] = /^file:\/\/(\/[^?#]*)$/i.exec(address) ?? []
  if (escaped === undefined) return null
  const steps: string[] = []
  for (const step of withoutEscapes(escaped).split('/')) {
    if (step === '..') steps.pop()
    else if (step !== '' && step !== '.') steps.push(step)
  }
  // On iPhones, /var is a link to /private/var, so the same file has two paths.
  return `/${steps.join('/')}`.replace(/^\/private(?=\/var\/)/, '')
}
