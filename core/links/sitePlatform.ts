import { isOnSite } from './isOnSite'
import { detectSocialPlatform } from './socialPlatforms'
import { parseWebAddress } from './webAddress'

/** Sites we know by name, though we can't tell whether two of their links point to the same post. */
const OTHER_SITES = { vimeo: ['vimeo.com'], snapchat: ['snapchat.com'] }

export function sitePlatform(stored: string | null, address: string): string {
  const platform = stored?.trim()
  return platform && platform !== 'web' ? platform : (platformOf(address) ?? 'web')
}

function platformOf(address: string): string | null {
  const host = parseWebAddress(address.trim())?.hostname
  if (host === undefined) return null
  const other = Object.entries(OTHER_SITES).find(([, hosts]) => isOnSite(host, hosts))
  return other?.[0] ?? detectSocialPlatform(address)
}
