import { expect, test } from 'vitest'
import { typedAddress } from './typedAddress'

test.each([
  ['https://a.example/x?y=1', 'https://a.example/x?y=1'],
  [' a.example/menu ', 'https://a.example/menu'],
  ['anna@a.example', 'mailto:anna@a.example'],
  ['mailto:anna@a.example', 'mailto:anna@a.example'],
  ['+49 (30) 123-456', 'tel:+4930123456'],
  ['tel:112', 'tel:112'],
])('%j leads to %s', (typed, address) => {
  expect(typedAddress(typed)).toBe(address)
})

test.each([
  'javascript:alert(1)',
  'some.app://open',
  'file:///etc/hosts',
  'data:text/html,hi',
  'a few words',
  '',
])('refuses %j as a link', (typed) => {
  expect(typedAddress(typed)).toBeNull()
})
