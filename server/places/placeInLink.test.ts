import { expect, test } from 'vitest'
import { positionOfNote } from './placeInLink'

test.each([
  ['57.698713, 11.951230', { lat: 57.698713, lng: 11.95123 }],
  ['57°42\'0"N 11°57\'36"E', { lat: 57.7, lng: 11.96 }],
  ['12.50 8.90', null],
  ['12.50, 8.90', null],
])('gives a note that contains only %j the position %j', (content, position) => {
  expect(positionOfNote({ title: null, content }, null)).toEqual(position)
})
