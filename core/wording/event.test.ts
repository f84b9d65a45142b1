import { expect, test } from 'vitest'
import { eventSpoken, eventSubLine } from './event'

test.each([
  [{ placeName: ' Town hall ', fendle: { name: 'Work' } }, 'Choir, at Town hall, 7 pm'],
  [{ placeName: '  ', fendle: { name: ' Music ' } }, 'Choir, Music, 7 pm'],
  [{ placeName: null, fendle: { name: ' ' } }, 'Choir, 7 pm'],
  [{}, 'Choir, 7 pm'],
])('%j is spoken as %j', (event, spoken) => {
  expect(eventSpoken('Choir', eventSubLine(event), '7 pm')).toBe(spoken)
})
