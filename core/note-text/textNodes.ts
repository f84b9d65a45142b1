import type { Inline } from './document'
import { withAddressesAsLinks } from './lines/bareAddresses'

/** Words as they are, and links where web and e-mail addresses stand among them. */
export function textNodes(text: string): Inline[] {
  return withAddressesAsLinks(text === '' ? [] : [{ type: 'text', text }])
}
