import { expect, test } from 'vitest'
import { projectPins } from './projectPins'

type Point = [number, number]

test.each<[string, Point[], Point[]]>([
  ['one pin in the middle', [[59, 10]], [[0.5, 0.5]]],
  [
    'two pins at the same position in the middle',
    [
      [59, 10],
      [59, 10],
    ],
    [
      [0.5, 0.5],
      [0.5, 0.5],
    ],
  ],
  [
    'distant pins in opposite corners',
    [
      [60, 10],
      [58, 12],
    ],
    [
      [0.12, 0.12],
      [0.88, 0.88],
    ],
  ],
  [
    'very close pins away from the edges',
    [
      [59, 10],
      [59, 10.0025],
    ],
    [
      [0.31, 0.5],
      [0.69, 0.5],
    ],
  ],
])('draws %s', (_pins, places, points) => {
  const pins = places.map(([lat, lng], index) => ({ lat, lng, name: 'Inn', key: String(index) }))
  expect(projectPins(pins)).toMatchObject(
    points.map(([x, y]) => ({ x: expect.closeTo(x), y: expect.closeTo(y) })),
  )
})
