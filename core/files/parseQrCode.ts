import { parseWebAddress } from '../links/webAddress'

/** What a QR code contains, in the format in which devices send it to the server with the picture. */
type CodeFinding = { via: 'qr'; raw: string } & (
  | { kind: 'link'; url: string; status: 'found' }
  | { kind: 'phone'; number: string }
  | { kind: 'email'; address: string }
  | { kind: 'wifi'; ssid: string; security: string; password: string }
  | { kind: 'contact'; name: string; phone: string; email: string; org: string }
  | { kind: 'raw' }
)

export function parseQrCode(raw: string): CodeFinding {
  const text = raw.trim()
  const parsed = linkIn(text) ?? phoneIn(text) ?? emailIn(text) ?? wifiIn(text) ?? contactIn(text)
  return { via: 'qr', raw, ...(parsed ?? { kind: 'raw' }) }
}

function linkIn(text: string) {
  return parseWebAddress(text) && ({ kind: 'link', url: text, status: 'found' } as const)
}

function phoneIn(text: string) {
  const number = /^tel:(.+)/i.exec(text)?.[1]?.trim()
  return number ? ({ kind: 'phone', number } as const) : null
}

function emailIn(text: string) {
  const address = /^mailto:([^?]+)/i.exec(text)?.[1]?.trim()
  return address ? ({ kind: 'email', address } as const) : null
}

/**
 * Parses "WIFI:S:Home;T:WPA;P:se\;cret;;". The fields can be in any order, and a backslash escapes special
 * characters.
 */
function wifiIn(text: string) {
  if (!/^wifi:/i.test(text)) return null
  const fields = new Map<string, string>()
  for (const [, key = '', value = ''] of text.slice(5).matchAll(/([^:]*):((?:\\.|[^;])*);?/gs)) {
    fields.set(key.trim().toUpperCase(), withoutBackslashes(value))
  }
  const [ssid = '', security = '', password = ''] = ['S', 'T', 'P'].map((key) => fields.get(key))
  if (!ssid && !security && !password) return null
  return { kind: 'wifi', ssid, security, password } as const
}

/** If a card has several numbers or addresses, the first is used. */
function contactIn(text: string) {
  if (!/^begin:vcard/i.test(text)) return null
  const fields = new Map<string, string>()
  for (const line of text.split(/\r\n|\r|\n/)) {
    // Some apps group properties: "item1.EMAIL".
    const [, key = '', value = ''] = /^(?:[^.:;]*\.)?([^:;]*)[^:]*:(.*)$/.exec(line) ?? []
    const name = key.trim().toUpperCase()
    if (value.trim() && !fields.has(name)) fields.set(name, withoutBackslashes(value.trim()))
  }
  const field = (key: string) => fields.get(key) ?? ''
  const name = field('FN') || fullNameOf(field('N'))
  const [phone, email, org] = [field('TEL'), field('EMAIL'), field('ORG')]
  if (!name && !phone && !email && !org) return null
  return { kind: 'contact', name, phone, email, org } as const
}

/** Converts "Meier;Anna;Sophie" to "Anna Sophie Meier". */
function fullNameOf(parts: string): string {
  const [family = '', given = '', additional = ''] = parts.split(';').map((part) => part.trim())
  return [given, additional, family].filter(Boolean).join(' ')
}

function withoutBackslashes(value: string): string {
  return value.replace(/\\(.)/gs, '$1')
}
