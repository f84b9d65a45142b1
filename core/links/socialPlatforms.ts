import { withoutDeviceLabel } from './isOnSite'
import { parseWebAddress } from './webAddress'

export type SocialPlatform =
  | 'instagram'
  | 'tiktok'
  | 'youtube'
  | 'x'
  | 'threads'
  | 'bluesky'
  | 'reddit'
  | 'linkedin'
  | 'facebook'
  | 'pinterest'

const PLATFORM_HOSTS: readonly { platform: SocialPlatform; hosts: readonly string[] }[] = [
  { platform: 'instagram', hosts: ['instagram.com', 'instagr.am', 'ddinstagram.com'] },
  { platform: 'tiktok', hosts: ['tiktok.com', 'vm.tiktok.com', 'vt.tiktok.com'] },
  { platform: 'youtube', hosts: ['youtube.com', 'youtu.be', 'youtube-nocookie.com'] },
  { platform: 'x', hosts: ['x.com', 'twitter.com', 'fxtwitter.com', 'vxtwitter.com'] },
  { platform: 'threads', hosts: ['threads.com', 'threads.net'] },
  { platform: 'bluesky', hosts: ['bsky.app'] },
  { platform: 'reddit', hosts: ['reddit.com', 'old.reddit.com', 'np.reddit.com', 'redd.it'] },
  { platform: 'linkedin', hosts: ['linkedin.com'] },
  { platform: 'facebook', hosts: ['facebook.com', 'fb.com', 'fb.watch', 'web.facebook.com'] },
  {
    platform: 'pinterest',
    hosts: [
      'pinterest.com',
      'pin.it',
      'pinterest.co.uk',
      'pinterest.ca',
      'pinterest.com.au',
      'pinterest.de',
      'pinterest.fr',
      'pinterest.es',
      'pinterest.it',
      'pinterest.jp',
      'pinterest.co.kr',
      'pinterest.com.mx',
      'pinterest.ch',
      'pinterest.at',
      'pinterest.ie',
      'pinterest.nz',
      'pinterest.ph',
      'pinterest.pt',
      'pinterest.cl',
      'pinterest.se',
      'pinterest.dk',
      'pinterest.nl',
      'in.pinterest.com',
      'br.pinterest.com',
    ],
  },
]

export function detectSocialPlatform(link: string): SocialPlatform | null {
  return locateOnPlatform(link)?.platform ?? null
}

export function locateOnPlatform(
  link: string,
): { platform: SocialPlatform; host: string; url: URL } | null {
  const url = parseWebAddress(link.trim())
  if (!url) return null
  const host = withoutDeviceLabel(url.hostname)
  const platform = PLATFORM_HOSTS.find(({ hosts }) => hosts.includes(host))?.platform
  return platform ? { platform, host, url } : null
}
