import { expect, test } from 'vitest'
import { darken, withAlpha } from './colourText'

test.each([
  ['#0033A0', 0.5, 'rgba(0, 51, 160, 0.5)'],
  ['#0033a0', 1, 'rgba(0, 51, 160, 1)'],
])('withAlpha(%s, %d) is %s', (hex, alpha, text) => {
  expect(withAlpha(hex, alpha)).toBe(text)
})

test.each([
  ['#FF8000', 0.06, '#F07800'],
  ['#a32a16', 0, '#A32A16'],
  ['#010101', 0.5, '#010101'],
])('darken(%s, %d) is %s', (hex, amount, text) => {
  expect(darken(hex, amount)).toBe(text)
})

test('only accepts six-digit colours', () => {
  expect(() => withAlpha('#03A', 1)).toThrow('withAlpha: not a #RRGGBB colour: #03A')
  expect(() => darken('rgba(0, 0, 0, 1)', 0)).toThrow('not a #RRGGBB hex: rgba(0, 0, 0, 1)')
})
