import { expect, test, vi } from 'vitest'
import { regionOf } from './phoneRegion'

vi.mock('expo-localization', () => ({ getLocales: () => [] }))

test.each([
  [['us'], 'US'],
  [[null, ' de '], 'DE'],
  [['419', 'FR'], 'FR'],
  [[undefined, 'GBR', ''], null],
])('finds the region in %j', (codes, region) => {
  expect(regionOf(codes)).toBe(region)
})
