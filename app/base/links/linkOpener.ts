import { isOnSite } from '@fendles/core/links/isOnSite'
import { parseWebAddress } from '@fendles/core/links/webAddress'

/** The phone itself, the app that a site belongs to, or a browser over our own screen. */
export type LinkOpener = 'system' | 'app' | 'browser'

/** To buy something, in the shop's app where there is one, or to read on in the phone's browser. */
export type LinkPurpose = 'buy' | 'browse'

/** Their own apps play, sell or show more than the page does. */
const SITES_WITH_APPS = [
  'youtube.com',
  'youtu.be',
  'instagram.com',
  'tiktok.com',
  'vimeo.com',
  'podcasts.apple.com',
  'music.apple.com',
  'open.spotify.com',
  'spotify.link',
  'soundcloud.com',
  'apps.apple.com',
  'play.google.com',
]

/**
 * Who opens a link; null for those that are never opened. A shared note may hold any address, and
 * those of apps and scripts would act in the person's name.
 */
export function openerFor(link: string, purpose?: LinkPurpose): LinkOpener | null {
  if (/^(?:tel|mailto):/i.test(link)) return 'system'
  const url = parseWebAddress(link)
  if (!url) return null
  return purpose !== undefined || isOnSite(url.hostname, SITES_WITH_APPS) ? 'app' : 'browser'
}
