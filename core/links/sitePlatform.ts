import { isOnSite } from './isOnSite'
import { detectSocialPlatform } from './socialPlatforms'
import { parseWebAddress } from './webAddress'

/** Platforms that `detectSocialPlatform` doesn't know. */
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
