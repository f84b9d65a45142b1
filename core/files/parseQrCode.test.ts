import { expect, test } from 'vitest'
import { parseQrCode } from './parseQrCode'

test.each([
  ['https://example.com/menu', { kind: 'link', url: 'https://example.com/menu' }],
  ['TEL: +41 31 000 00 00', { kind: 'phone', number: '+41 31 000 00 00' }],
  ['mailto:anna@example.com?subject=Hi', { kind: 'email', address: 'anna@example.com' }],
  ['mailto:?subject=Hi', { kind: 'raw' }],
  [
    'WIFI:T:WPA;S:Café\\; Nord;P:a\\:b\\\\c;;',
    { kind: 'wifi', ssid: 'Café; Nord', security: 'WPA', password: 'a:b\\c' },
  ],
  ['WIFI:S:;T:;P:;;', { kind: 'raw' }],
  [
    'BEGIN:VCARD\r\nN:Meier;Anna;Sophie\r\nTEL;TYPE=cell:+41 79\r\nTEL:2\r\nEND:VCARD',
    { kind: 'contact', name: 'Anna Sophie Meier', phone: '+41 79', email: '', org: '' },
  ],
  [
    'BEGIN:VCARD\nFN:Meier\\, Anna\nitem1.EMAIL;type=INTERNET:anna@example.com\nEND:VCARD',
    { kind: 'contact', name: 'Meier, Anna', phone: '', email: 'anna@example.com', org: '' },
  ],
  ['Table 12', { kind: 'raw' }],
])('parses the code %j', (raw, found) => {
  expect(parseQrCode(raw)).toEqual(expect.objectContaining({ ...found, via: 'qr', raw }))
})
