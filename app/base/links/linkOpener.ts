import { isOnSite } from '@fendles/core/links/isOnSite'
import { parseWebAddress } from '@fendles/core/links/webAddress'

/** What opens a link: the phone itself, the site's own app if it is installed, or a browser above our screen. */
export type LinkOpener = 'system' | 'app' | 'browser'

/**
 * Why the person opens a link. Links with a purpose leave Fendles: they open in the site's own app
 * if it is installed, otherwise in the phone's browser.
 */
export type LinkPurpose = 'buy' | 'browse'

/** The apps of these sites can play, sell or show more than their web pages. */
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
 * How to open a link. Null for links that must never be opened: a shared note can contain any address, and links to
 * apps or scripts could act in the person's name.
 */
export function openerFor(link: string, purpose?: LinkPurpose): LinkOpener | null {
  if (/^(?:tel|mailto):/i.test(link)) return 'system'
  const url = parseWebAddress(link)
  if (!url) return null
  return purpose !== undefined || isOnSite(url.hostname, SITES_WITH_APPS) ? 'app' : 'browser'
}
