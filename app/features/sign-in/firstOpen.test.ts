import { beforeEach, expect, test, vi } from 'vitest'
import { deviceStore } from '../../base/platform/deviceStore'
import { shouldShowFirstOpenIntro } from './firstOpen'

const facts = vi.hoisted(() => new Map<string, string>())
vi.mock('../../base/platform/deviceStore', () => ({
  deviceStore: {
    get: (name: string) => facts.get(name) ?? null,
    set: (name: string, value: string) => facts.set(name, value),
  },
}))

beforeEach(() => facts.clear())

test.each([
  ['plays once', [false, false], [true, false]],
  ['never plays after an open with reduced motion', [true, false], [false, false]],
])('the intro %s', (_how, opens, played) => {
  expect(opens.map((reduced) => shouldShowFirstOpenIntro({ reduced }))).toEqual(played)
})

test('never plays the intro if nothing can be stored', () => {
  vi.spyOn(deviceStore, 'set').mockImplementation(() => {
    throw new Error('disk full')
  })
  expect(shouldShowFirstOpenIntro({ reduced: false })).toBe(false)
})
