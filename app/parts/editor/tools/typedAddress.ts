import { normalizeAddress, parseWebAddress } from '@fendles/core/links/webAddress'

const EMAIL = /^[^\s@:/]+@[^\s@:/]+\.[^\s@:/]+$/
const PHONE_NUMBER = /^\+?(?:[\s()-]*\d){6,}$/

/** Null unless the typed text is a web address, e-mail address or phone number. */
export function typedAddress(typed: string): string | null {
  const text = typed.trim()
  if (parseWebAddress(text) || /^(?:mailto|tel):\S+$/i.test(text)) return text
  if (EMAIL.test(text)) return `mailto:${text}`
  if (PHONE_NUMBER.test(text)) return `tel:${text.replace(/[^\d+]/g, '')}`
  // Other links, such as `someapp://…`, could trigger an action in another app.
  if (/^[\w.+-]+:\/\//.test(text)) return null
  return normalizeAddress(text, { assumeHttps: true }) && `https://${text}`
}
