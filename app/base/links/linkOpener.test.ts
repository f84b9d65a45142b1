import { expect, test } from 'vitest'
import { openerFor } from './linkOpener'

test.each([
  ['https://example.org/page', 'browser'],
  ['HTTP://example.org', 'browser'],
  ['https://www.youtube.com/watch?v=abc', 'app'],
  ['https://m.youtube.com/watch?v=abc', 'app'],
  ['https://notyoutube.com/watch', 'browser'],
  ['https://youtube.com.example.org/watch', 'browser'],
  ['MAILTO:mira@example.org', 'system'],
  ['tel:+49301234', 'system'],
])('the opener for %s is "%s"', (link, opener) => {
  expect(openerFor(link)).toBe(opener)
})

test.each([
  'javascript:alert(1)',
  'data:text/html,<script>alert(1)</script>',
  'file:///etc/passwd',
  'fendles://note/1',
  'https://',
  'example.org',
])('never opens %s', (link) => {
  expect(openerFor(link)).toBeNull()
})

test('opens shops in their own apps', () => {
  expect(openerFor('https://example.org/shop', 'buy')).toBe('app')
  expect(openerFor('javascript:buy()', 'buy')).toBeNull()
})
