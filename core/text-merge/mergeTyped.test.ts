import { expect, test } from 'vitest'
import { mergeTyped, mergeTypedLine } from './mergeTyped'

test.each([
  ['Call Ana today', 'Call Ana', 'Call Ana today'],
  ['Call', 'Call Ana', 'Call Ana'],
  ['Call Ana', 'Buy milk', 'Call Ana Buy milk'],
])('“%s” with the typed line “%s” becomes “%s”', (stored, typed, merged) => {
  expect(mergeTypedLine(stored, typed)).toBe(merged)
})

test('a changed text keeps its lines and gets the typed ones', () => {
  expect(mergeTyped('Packing\nSocks\nTea', 'Packing\nSocks and shoes')).toBe(
    'Packing\nSocks\nTea\nSocks and shoes',
  )
})
