import { expect, test } from 'vitest'
import { eventSpoken, eventSubLine } from './event'

test.each([
  [
    'with its place',
    { placeName: ' Town hall ', fendle: { name: 'Work' } },
    'Choir, at Town hall, 7 pm',
  ],
  [
    'with its fendle if it has no place',
    { placeName: '  ', fendle: { name: ' Music ' } },
    'Choir, Music, 7 pm',
  ],
  [
    'without its fendle if the fendle’s name is blank',
    { placeName: null, fendle: { name: ' ' } },
    'Choir, 7 pm',
  ],
  ['without a place or fendle', {}, 'Choir, 7 pm'],
])('describes an event to screen readers %s', (_case, event, spoken) => {
  expect(eventSpoken('Choir', eventSubLine(event), '7 pm')).toBe(spoken)
})
