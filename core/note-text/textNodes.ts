import type { Inline } from './document'
import { withAddressesAsLinks } from './lines/bareAddresses'

/** Plain text as nodes, with links for web and email addresses. */
export function textNodes(text: string): Inline[] {
  return withAddressesAsLinks(text === '' ? [] : [{ type: 'text', text }])
}
