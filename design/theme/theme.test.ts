import { expect, test } from 'vitest'
import { fendleMark } from './fendleMark'
import { kindMark, kindTint, themeFor } from './theme'

test.each([
  ['light', 'a plain ground', 'plain', '#FFFFFF'],
  ['dark', 'a mood', 'meadow', '#1D1E25'],
  ['dark', 'a custom colour', { customHue: 200 }, '#1D1E25'],
] as const)('a %s theme has no aura on %s', (mode, _ground, target, card) => {
  expect(themeFor(mode, target)).toMatchObject({ aura: null, card: { backgroundColor: card } })
})

test('a light theme on a mood has an aura behind translucent cards', () => {
  const { aura, card } = themeFor('light', 'dusk')
  expect(card.backgroundColor).toBe('rgba(252,245,241,0.74)')
  expect(aura).toMatchObject({ front: { cy: 1.08, alpha: 1 }, back: { stop: 0.74, alpha: 0.75 } })
})

test('a kind has the colours of its pigment, or greys if it has none', () => {
  const [light, dark] = [themeFor('light', 'plain'), themeFor('dark', 'plain')]
  expect([kindMark(light, 'recipe'), kindTint(light, 'recipe')]).toEqual(['#A32A16', '#FFD2C9'])
  expect([kindMark(dark, 'recipe'), kindTint(dark, 'recipe')]).toEqual(['#EA8470', '#442822'])
  expect([kindMark(dark, 'task'), kindTint(light, 'person')]).toEqual(['#A9ACBB', '#E9EAEF'])
})

test('a fendle’s colour is lighter in dark mode, unless it is a custom colour', () => {
  const marks = (mode: 'light' | 'dark') =>
    ['#A32A16', '#3366FF'].map((colour) => fendleMark({ mode }, colour))
  expect(marks('light')).toEqual(['#A32A16', '#3366FF'])
  expect(marks('dark')).toEqual(['#EA8470', '#3366FF'])
})
