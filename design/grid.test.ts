import { expect, test } from 'vitest'
import { grid, span } from './grid'

test('columns, gutters and margins fill the screen exactly', () => {
  expect([1, 2, 3, 4, 5, 6].map(span)).toEqual([53, 115, 177, 239, 301, 363])
  expect(span(6) + 2 * grid.margin).toBe(grid.screenWidth)
})
