import { expect, test } from 'vitest'
import { startWithCapital } from './startWithCapital'

test.each([
  ['élan vital', 'Élan vital'],
  ['flour BIO', 'Flour BIO'],
  ['iPhone case', 'iPhone case'],
  ['ßalat', 'ßalat'],
  ['𐐨bc', '𐐀bc'],
  ['ხაჭაპური', 'ხაჭაპური'],
  ['12 eggs', '12 eggs'],
  ['', ''],
])('capitalizes %j as %j', (text, capitalised) => {
  expect(startWithCapital(text)).toBe(capitalised)
})
