import { beforeEach, expect, test } from 'vitest'
import { forgetHeroes, heroTransform, measureHero, rememberHero, takeHero } from './heroStore'

const rect = (x: number, y: number, width: number, height: number) => ({ x, y, width, height })
const tile = rect(0, 0, 100, 50)

beforeEach(forgetHeroes)

test('a remembered position can be used only once', () => {
  rememberHero('note', tile)
  expect([takeHero('note'), takeHero('note')]).toEqual([tile, null])
  rememberHero('note', tile)
  forgetHeroes()
  expect(takeHero('note')).toBeNull()
})

test.each([
  ['an element in the same place', tile, { dx: 0, dy: 0, sx: 1, sy: 1 }],
  [
    'a larger element somewhere else',
    rect(100, 200, 200, 100),
    { dx: -150, dy: -225, sx: 0.5, sy: 0.5 },
  ],
])('the transform makes %s appear where the tile is', (_what, element, transform) => {
  expect(heroTransform(tile, element)).toEqual(transform)
})

test('there is no transform from or to an element without a size', () => {
  expect(heroTransform(rect(0, 0, 0, 50), tile)).toBeNull()
  expect(heroTransform(tile, rect(0, 0, 100, 0))).toBeNull()
})

type Measured = (x: number, y: number, width: number, height: number) => void
const throws = () => {
  throw new Error('unmounted')
}

test.each([
  [
    'remembers the position of a view',
    { measureInWindow: (tell: Measured) => tell(0, 0, 100, 50) },
    tile,
  ],
  [
    'remembers nothing for a view without a width',
    { measureInWindow: (tell: Measured) => tell(0, 0, 0, 50) },
    null,
  ],
  ['remembers nothing for an unmounted view', { measureInWindow: throws }, null],
  ['remembers nothing if there is no view', null, null],
])('%s', async (_what, view, measured) => {
  expect(await measureHero('note', view)).toEqual(measured)
  expect(takeHero('note')).toEqual(measured)
})
