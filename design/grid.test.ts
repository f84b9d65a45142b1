import { expect, test } from 'vitest'
import { columnX, grid, span, spans } from './grid'

test('columns, gutters and margins fill the screen exactly', () => {
  expect([1, 2, 3, 4, 5, 6].map(span)).toEqual([53, 115, 177, 239, 301, 363])
  expect([0, 1, 2, 3, 4, 5].map(columnX)).toEqual([15, 77, 139, 201, 263, 325])
  expect(spans.six + 2 * grid.margin).toBe(grid.screenWidth)
})

test('refuses a span or column outside the grid', () => {
  for (const n of [0, 7, 2.5, Number.NaN])
    expect(() => span(n)).toThrow(`span(${n}): n must be an integer 1..6`)
  for (const i of [-1, 6, 1.5])
    expect(() => columnX(i)).toThrow(`columnX(${i}): i must be an integer 0..5`)
})
