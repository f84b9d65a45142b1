import { expect, test, vi } from 'vitest'
import { regionOf } from './phoneRegion'

vi.mock('expo-localization', () => ({ getLocales: () => [] }))

test.each([
  [['us'], 'US'],
  [[null, ' de '], 'DE'],
  [['419', 'FR'], 'FR'],
  [[undefined, 'GBR', ''], null],
])('the region in %j is %j', (codes, region) => {
  expect(regionOf(codes)).toBe(region)
})
