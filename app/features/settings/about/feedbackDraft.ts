export type AppInfo = { version: string | null; build: string | null; platform: string }

export const UNAVAILABLE = 'Unavailable'

/** Leaves empty lines at the top for the person's text. */
export function feedbackDraftUrl(address: string, { version, build, platform }: AppInfo): string {
  const facts = [
    `Fendles version: ${version ?? UNAVAILABLE}`,
    `Build: ${build ?? UNAVAILABLE}`,
    `Platform: ${platform}`,
  ]
  const body = `\n\n${facts.join('\n')}`
  return `mailto:${address}?subject=${encodeURIComponent('Fendles feedback')}&body=${encodeURIComponent(body)}`
}
