import { expect, test } from 'vitest'
import { readAppearance, resolveAppearance } from './appearance'

function stored(theme: string | null, ground: string | null = null) {
  return readAppearance({
    read: (choice) => ({ theme, ground })[choice],
    write: () => {},
  })
}

test.each([
  ['light', 'without any setting', null, null],
  ['dark', 'without a setting on a dark phone', null, 'dark'],
  ['light', 'if it follows a phone without a preference', 'system', 'unspecified'],
  ['light', 'if set to light on a dark phone', 'light', 'dark'],
  ['dark', 'if set to dark on a light phone', 'dark', 'light'],
  ['light', 'with an unknown setting on a light phone', 'Dark', 'light'],
])('the app is %s %s', (mode, _when, theme, colorScheme) => {
  expect(resolveAppearance(stored(theme), { colorScheme, hour: 9 }).mode).toBe(mode)
})

test.each([
  ['the background is plain without a setting', null, 'plain'],
  ['an automatic background has the mood of dusk', 'auto', 'dusk'],
  ['a chosen mood stays', 'mood:night', 'night'],
  ['a custom colour stays', 'custom:200', { customHue: 200 }],
])('at six in the evening, %s', (_what, ground, target) => {
  const phone = { colorScheme: 'light', hour: 18 }
  expect(resolveAppearance(stored(null, ground), phone).ground).toEqual(target)
})
