import { parseWebAddress } from '@fendles/core/links/webAddress'

/** The whole web address of a link on a page, whose own address is `base`. Null if the link doesn't lead to a web page. */
export function resolveAddress(link: string, base: string): string | null {
  const address = URL.canParse(link, base) ? new URL(link, base).href : ''
  return parseWebAddress(address)?.href ?? null
}
