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
  [tile, tile, { dx: 0, dy: 0, sx: 1, sy: 1 }],
  [tile, rect(100, 200, 200, 100), { dx: -150, dy: -225, sx: 0.5, sy: 0.5 }],
])('shows an element at %j instead of %j with the transform %j', (from, to, transform) => {
  expect(heroTransform(from, to)).toEqual(transform)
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
  ['a view', { measureInWindow: (tell: Measured) => tell(0, 0, 100, 50) }, tile],
  ['a view without a width', { measureInWindow: (tell: Measured) => tell(0, 0, 0, 50) }, null],
  ['a view that has gone', { measureInWindow: throws }, null],
  ['no view', null, null],
])('measuring %s gives $2', async (_what, view, measured) => {
  expect(await measureHero('note', view)).toEqual(measured)
  expect(takeHero('note')).toEqual(measured)
})
