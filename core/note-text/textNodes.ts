import type { Inline } from './document'
import { withAddressesAsLinks } from './lines/bareAddresses'

export function textNodes(text: string): Inline[] {
  return withAddressesAsLinks(text === '' ? [] : [{ type: 'text', text }])
}
