import { expect, test } from 'vitest'
import { readAppearance, resolveAppearance } from './appearance'

function stored(theme: string | null, ground: string | null = null) {
  return readAppearance({
    read: (choice) => ({ theme, ground })[choice],
    write: () => {},
  })
}

test.each([
  [null, null, 'light'],
  [null, 'dark', 'dark'],
  ['system', 'unspecified', 'light'],
  ['light', 'dark', 'light'],
  ['dark', 'light', 'dark'],
  ['Dark', 'light', 'light'],
])('with the setting %j on a phone that prefers %j, the app is %s', (theme, colorScheme, mode) => {
  expect(resolveAppearance(stored(theme), { colorScheme, hour: 9 }).mode).toBe(mode)
})

test.each([
  [null, 'plain'],
  ['auto', 'dusk'],
  ['mood:night', 'night'],
  ['custom:200', { customHue: 200 }],
])('draws the ground for the setting %j at six in the evening', (ground, target) => {
  const phone = { colorScheme: 'light', hour: 18 }
  expect(resolveAppearance(stored(null, ground), phone).ground).toEqual(target)
})
