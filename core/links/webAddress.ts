import { withoutTrailing } from '../values/withoutTrailing'
import { replaceAddresses } from './addressesInText'
import { isOnSite } from './isOnSite'
import { isCurrentTag, isTrackingParam, STORED_RULE_LISTS } from './trackingTags'

type AddressOptions = {
  /** The "stored" rules never change, so that their results match the addresses already in the library. */
  rules?: 'current' | 'stored'
  /** Also accept "example.com/page". */
  assumeHttps?: boolean
}

type NormalizedAddress = {
  original: string
  /** Without tracking tags. */
  clean: string
  /** The same for most spellings of an address. "http" and "https" still differ. */
  canonical: string
  /** Like `canonical`, but the same for "http" and "https". */
  key: string
  host: string
}

/** Longer addresses are ignored. They contain data instead of naming a page, and would be slow to parse. */
export const MAX_ADDRESS_LENGTH = 20_000
const SHEET_SITE = ['docs.google.com']

export function normalizeAddress(
  original: string | null | undefined,
  { rules = 'current', assumeHttps = false }: AddressOptions = {},
): NormalizedAddress | null {
  const trimmed = original?.trim()
  if (original == null || !trimmed || trimmed.length > MAX_ADDRESS_LENGTH) return null
  // An address ends at a line break, but URL parsing would ignore the break and add the next line to the address.
  if (rules === 'current' && /[\r\n]/.test(trimmed)) return null
  const parsed = parseWebAddress(trimmed)
  const text =
    !parsed && assumeHttps && (rules === 'stored' || looksLikeBareHost(trimmed))
      ? `https://${trimmed}`
      : trimmed
  const address = parsed ?? parseWebAddress(text)
  if (!address) return null

  const isTag = (name: string) =>
    rules === 'stored'
      ? isTrackingParam(name, address.hostname)
      : isCurrentTag(name, address.hostname)
  const isIgnored = (name: string) =>
    rules === 'stored' ? STORED_RULE_LISTS.ignoredInKeys.test(name) : isTag(name)
  const canonical = canonicalForm(address, {
    isIgnored,
    path: rules === 'current' ? plainPath(address) : address.pathname,
    fragment: rules === 'current' ? keptFragment(address) : '',
  })
  return {
    original,
    clean: withoutParams(text, isTag),
    canonical,
    key: canonical.replace(/^http:/, 'https:'),
    host: withoutWww(address.hostname),
  }
}

export function addressKey(
  text: string | null | undefined,
  options?: AddressOptions,
): string | null {
  return normalizeAddress(text, options)?.key ?? null
}

export function sameAddress(
  a: string | null | undefined,
  b: string | null | undefined,
  options?: AddressOptions,
): boolean {
  const key = addressKey(a, options)
  return key !== null && key === addressKey(b, options)
}

export function canonicalizeUrl(text: string | null | undefined): string | null {
  return normalizeAddress(text, { rules: 'stored' })?.canonical ?? null
}

export function storedAddressKey(
  text: string | null | undefined,
  options?: Omit<AddressOptions, 'rules'>,
): string | null {
  return addressKey(text, { ...options, rules: 'stored' })
}

export function withoutTrackingTags(text: string): string {
  return normalizeAddress(text, { rules: 'stored' })?.clean ?? text
}

export function withoutTrackingTagsInText(text: string): string {
  return replaceAddresses(text, withoutTrackingTags)
}

/** With its port, but without "www.". */
export function urlHost(text: string | null | undefined): string | null {
  const authority = /^https?:\/\/([^/?#]*)/i.exec(text?.trim() ?? '')?.[1]
  return authority === undefined ? null : withoutWww(authority.toLowerCase())
}

export function parseWebAddress(text: string): URL | null {
  return /^https?:/i.test(text) && URL.canParse(text) ? new URL(text) : null
}

function looksLikeBareHost(text: string): boolean {
  const host = /^([^\s:@/?#]+)(?:[:/?#]|$)/.exec(text)?.[1] ?? ''
  return host.slice(1, -1).includes('.')
}

/** Edits the text, because parsing and printing the address would change the rest as well. */
function withoutParams(address: string, isUnwanted: (name: string) => boolean): string {
  const [, page = '', query, fragment = ''] = /^([^?#]*)\?([^#]*)(.*)$/s.exec(address) ?? []
  if (query === undefined) return address
  const separator = query.includes('&amp;') ? '&amp;' : '&'
  const params = query.split(separator)
  // Keep parameters with a comma, a semicolon or a non-ASCII character. Tracking tags never contain
  // these, so the parameter may include text that was typed right behind the link.
  const kept = params.filter((param) => !isUnwanted(nameOf(param)) || /[^ -~]|[,;]/.test(param))
  if (kept.length === params.length) return address
  return page + (kept.length > 0 ? `?${kept.join(separator)}` : '') + fragment
}

function nameOf(param: string): string {
  const [name = ''] = new URLSearchParams(param).keys()
  return name
}

function canonicalForm(
  address: URL,
  options: { isIgnored: (name: string) => boolean; path: string; fragment: string },
): string {
  const { isIgnored, fragment } = options
  const params = new URLSearchParams([...address.searchParams].filter(([name]) => !isIgnored(name)))
  params.sort()
  const query = params.toString()
  const path = withoutTrailing(options.path, '/')
  return `${address.protocol}//${withoutWww(address.host)}${path}${query && `?${query}`}${fragment}`
}

/** Makes "Rubik%27s_Cube" the same as "Rubik's_Cube", and "%c3" the same as "%C3". */
function plainPath({ pathname }: URL): string {
  return pathname.replace(/%[\da-f]{2}/gi, (code) =>
    /%(?:2[1789AC]|3[AB]|40|7E)/i.test(code) ? decodeURIComponent(code) : code.toUpperCase(),
  )
}

/** Most fragments only scroll the page. Some select a page, as in "#/inbox", and are kept. */
function keptFragment({ hash, hostname }: URL): string {
  if (/^#(?:\/|!|!\/)?$/.test(hash)) return ''
  const namesSheet = /^#gid=/i.test(hash) && isOnSite(hostname, SHEET_SITE)
  return /^#[/!]/.test(hash) || namesSheet ? hash : ''
}

function withoutWww(host: string): string {
  return host.replace(/^www\./, '')
}
