import { beforeEach, expect, test, vi } from 'vitest'
import { phoneFacts } from '../../base/platform/device-storage/phoneFacts'
import { shouldShowFirstOpenIntro } from './firstOpen'

const facts = vi.hoisted(() => new Map<string, string>())
vi.mock('../../base/platform/device-storage/phoneFacts', () => ({
  phoneFacts: {
    get: (name: string) => facts.get(name) ?? null,
    set: (name: string, value: string) => facts.set(name, value),
  },
}))

beforeEach(() => facts.clear())

test.each([
  ['the intro plays only at the first start', [false, false], [true, false]],
  ['the intro never plays if motion was reduced at the first start', [true, false], [false, false]],
])('%s', (_how, starts, played) => {
  expect(starts.map((reduced) => shouldShowFirstOpenIntro({ reduced }))).toEqual(played)
})

test('never plays the intro if nothing can be stored', () => {
  vi.spyOn(phoneFacts, 'set').mockImplementation(() => {
    throw new Error('disk full')
  })
  expect(shouldShowFirstOpenIntro({ reduced: false })).toBe(false)
})
