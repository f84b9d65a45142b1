import { expect, test } from 'vitest'
import { type ActiveFilter, emptyStateCopy } from './emptyStateCopy'

const garden: ActiveFilter = { dimension: 'fendle', path: ['Home', 'Garden'] }
const trips: ActiveFilter = { dimension: 'fendle', path: ['Trips'] }
const open: ActiveFilter = { dimension: 'state', label: 'Open' }

test.each<[string, ActiveFilter[], string, string | null]>([
  ['a fendle', [garden], 'No places in Home / Garden', null],
  ['a state', [open], 'Nothing matches', 'Open'],
  ['a fendle and a state', [garden, open], 'Nothing matches', 'Garden · Open'],
  ['two fendles', [garden, trips], 'Nothing matches', 'Garden · Trips'],
])('an empty list of places, filtered by %s, says "$2"', (_filters, filters, headline, subLine) => {
  expect(emptyStateCopy('places', filters)).toEqual({ headline, subLine })
})
