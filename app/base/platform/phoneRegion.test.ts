import { expect, test, vi } from 'vitest'
import { regionOf } from './phoneRegion'

vi.mock('expo-localization', () => ({ getLocales: () => [] }))

test.each([
  ['returns the region in capital letters', ['us'], 'US'],
  ['skips missing regions', [null, ' de '], 'DE'],
  ['skips “419”, which stands for Latin America', ['419', 'FR'], 'FR'],
  ['returns null if no region is valid', [undefined, 'GBR', ''], null],
])('%s', (_what, codes, region) => {
  expect(regionOf(codes)).toBe(region)
})
