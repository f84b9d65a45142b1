import { expect, test } from 'vitest'
import { positionOfNote } from './placeInLink'

test.each([
  [
    'finds the position of a note with decimal coordinates',
    '57.698713, 11.951230',
    57.698713,
    11.95123,
  ],
  ['finds the position of a note with degrees and minutes', '57°42\'0"N 11°57\'36"E', 57.7, 11.96],
])('%s', (_name, content, lat, lng) => {
  expect(positionOfNote({ title: null, content }, null)).toEqual({ lat, lng })
})

test.each(['12.50 8.90', '12.50, 8.90'])('doesn’t take “%s” for a position', (content) => {
  expect(positionOfNote({ title: null, content }, null)).toBeNull()
})
