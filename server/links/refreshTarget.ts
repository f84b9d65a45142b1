import { decodeReferences } from '@fendles/core/values/decodeReferences'
import type { Fetched } from './fetchPublic'
import { PAGE_TYPE } from './linkReading'
import { resolveAddress } from './resolveAddress'

/** Longer pages have content of their own, and often send only browsers without scripts elsewhere. */
const MAX_PAGE_BYTES = 5000
/** Some pages contain a redirect in a comment, which only old browsers read. */
const COMMENT = /<!--[\s\S]*?-->/g
const TARGET = /content=["']?[\d\s.]*[;,]\s*url\s*=\s*["']?([^"'>\s]+)/i

/** The address that a page sends its visitors to, as moved documentation and short links do. */
export function refreshTarget({ url, type, bytes }: Fetched): string | null {
  if (!PAGE_TYPE.test(type) || bytes.length > MAX_PAGE_BYTES) return null
  const html = bytes.toString().replace(COMMENT, '')
  const tags = html.match(/<meta\s[^>]*>/gi) ?? []
  const refresh = tags.find((tag) => /http-equiv=["']?refresh\b/i.test(tag)) ?? ''
  const address = decodeReferences(TARGET.exec(refresh)?.[1] ?? '')
  // Addresses such as "intent://…" open an app.
  return address === '' ? null : resolveAddress(address, url)
}
