import { collapseWhitespace } from '../ids/textFolding'
import { withoutTrailing } from '../values/withoutTrailing'
import type { LinkEnrichment } from './enrichment'
import { parseWebAddress, sameAddress, urlHost } from './webAddress'

const GENERIC_TITLES = new Set([
  '404',
  '404 not found',
  'access denied',
  'apple music',
  'are you a robot',
  'amazon',
  'attention required',
  'before you continue',
  'error',
  'facebook',
  'google',
  'google maps',
  'google search',
  'home',
  'instagram',
  'just a moment',
  'linkedin',
  'loading',
  'log in',
  'login',
  'maps',
  'not found',
  'notion',
  'page not found',
  'photo',
  'pinterest',
  'post',
  'privacy error',
  'redirecting',
  'reddit',
  'search',
  'sign in',
  'sign up',
  'something went wrong',
  'spotify',
  'threads',
  'tiktok',
  'twitter',
  'untitled',
  'video',
  'x',
  'youtube',
])
const SEGMENT_SEPARATOR = /\s+[|·•—–:-]\s+/

/** Whether the title is nothing but a web address, either `link` or any other. */
export function isJustTheLink(title: string, link?: string | null): boolean {
  const text = collapseWhitespace(title)
  return (
    /^(?:https?:\/\/|www\.)\S+$/i.test(text) ||
    sameAddress(text, link, { assumeHttps: true }) ||
    sameAddress(text.toLowerCase(), link?.toLowerCase(), { assumeHttps: true })
  )
}

/**
 * Whether a page's title says nothing about the page, as in "Log in · Instagram". The name of a site alone is a good
 * title, except on platforms that host all kinds of pages: "YouTube" is a good title only for YouTube's front page.
 */
export function isGenericLinkTitle(
  title: string,
  link?: string | null,
  enrichment?: LinkEnrichment | null,
): boolean {
  const words = withoutTrailing(folded(title).replace(/^\(\d+\)\s*/, ''), ' ….!')
  if (words.length < 2 || !/[\p{L}\p{N}]/u.test(words)) return true
  if (isJustTheLink(title, link) || isJustTheLink(words, link)) return true

  const host = urlHost(link) ?? ''
  if (words === host) return true
  const siteNames = [host.split('.')[0], folded(enrichment?.siteName), folded(enrichment?.provider)]
  const segments = words.split(SEGMENT_SEPARATOR).filter((segment) => segment !== '')
  const isSiteName = (segment: string) => siteNames.includes(segment)
  const isGeneric = (segment: string) => GENERIC_TITLES.has(segment)
  if (segments.every(isSiteName)) return segments.some(isGeneric) && !isFrontPage(link)
  return segments.every((segment) => isGeneric(segment) || isSiteName(segment) || segment === host)
}

function isFrontPage(link: string | null | undefined): boolean {
  const address = parseWebAddress(link?.trim() ?? '')
  return address !== null && address.pathname === '/' && address.search === ''
}

function folded(text: unknown): string {
  return typeof text === 'string' ? collapseWhitespace(text).toLowerCase() : ''
}
