import { expect, test } from 'vitest'
import { kindMark, kindTint, themeFor } from './designTheme'

test.each([
  ['light', 'plain', '#F8F9FA'],
  ['dark', 'meadow', '#0E0F13'],
  ['dark', { customHue: 200 }, '#0E0F13'],
] as const)('a %s theme on %j has a flat ground', (mode, target, base) => {
  expect(themeFor(mode, target)).toMatchObject({
    ground: { base, aura: null },
    glass: false,
    level1: { backgroundColor: mode === 'light' ? '#FFFFFF' : '#1D1E25' },
  })
})

test('a light theme on a mood has an aura behind glass cards', () => {
  const { ground, glass, level1 } = themeFor('light', 'dusk')
  expect(glass).toBe(true)
  expect(level1.backgroundColor).toBe('rgba(252,245,241,0.74)')
  expect(ground.aura).toMatchObject({
    base: ground.base,
    top: { cy: 1.08, alpha: 1 },
    mid: { stop: 0.74, alpha: 0.75 },
  })
})

test('kinds without a pigment take neutral colours', () => {
  const [light, dark] = [themeFor('light', 'plain'), themeFor('dark', 'plain')]
  expect([kindMark(light, 'recipe'), kindTint(light, 'recipe')]).toEqual(['#A32A16', '#FFD2C9'])
  expect([kindMark(dark, 'recipe'), kindTint(dark, 'recipe')]).toEqual(['#EA8470', '#442822'])
  expect([kindMark(dark, 'todo'), kindTint(light, 'person')]).toEqual(['#A9ACBB', '#E9EAEF'])
})
