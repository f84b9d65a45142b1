import { hexToOklch, oklchToHex } from '@fendles/core/fendles/colour'
import { expect, test } from 'vitest'
import { noteCardTint } from './noteCardTint'

test.each([
  ['keeps a low chroma and the hue', 0.04, 0.04],
  ['limits a high chroma but keeps the hue', 0.15, 0.075],
])('%s', (_what, chroma, expected) => {
  const tint = hexToOklch(noteCardTint(oklchToHex({ l: 0.475, c: chroma, h: 30 })) ?? '')
  expect(tint?.l).toBeCloseTo(0.84, 2)
  expect(tint?.c).toBeCloseTo(expected, 2)
  expect(Math.abs((tint?.h ?? 0) - 30)).toBeLessThan(3)
})
