import { normalizeAddress, parseWebAddress } from '@fendles/core/links/webAddress'

const EMAIL = /^[^\s@:/]+@[^\s@:/]+\.[^\s@:/]+$/
const PHONE_NUMBER = /^\+?(?:[\s()-]*\d){6,}$/

/** Where a typed link leads. Null for all but web pages, e-mail and phone numbers. */
export function typedAddress(typed: string): string | null {
  const text = typed.trim()
  if (parseWebAddress(text) || /^(?:mailto|tel):\S+$/i.test(text)) return text
  if (EMAIL.test(text)) return `mailto:${text}`
  if (PHONE_NUMBER.test(text)) return `tel:${text.replace(/[^\d+]/g, '')}`
  // Another kind of link, which acts in the person's name.
  if (/^[\w.+-]+:\/\//.test(text)) return null
  return normalizeAddress(text, { assumeHttps: true }) && `https://${text}`
}
