import { isOnSite } from './isOnSite'
import { detectSocialPlatform } from './socialPlatforms'
import { parseWebAddress } from './webAddress'

/** Sites whose posts and videos we name, though we can't tell two of their links apart. */
const OTHER_SITES = { vimeo: ['vimeo.com'], snapchat: ['snapchat.com'] }

/** The platform that a source is on: the stored one, or else that of its address; "web" for others. */
export function sitePlatform(stored: string | null, address: string): string {
  const known = stored?.trim()
  return known && known !== 'web' ? known : (platformOf(address) ?? 'web')
}

function platformOf(address: string): string | null {
  const host = parseWebAddress(address.trim())?.hostname
  if (host === undefined) return null
  const other = Object.entries(OTHER_SITES).find(([, hosts]) => isOnSite(host, hosts))
  return other?.[0] ?? detectSocialPlatform(address)
}
