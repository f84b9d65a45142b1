import { expect, test } from 'vitest'
import { type ActiveFilter, emptyStateCopy } from './emptyStateCopy'

const garden: ActiveFilter = { dimension: 'fendle', path: ['Home', 'Garden'] }
const trips: ActiveFilter = { dimension: 'fendle', path: ['Trips'] }
const open: ActiveFilter = { dimension: 'state', label: 'Open' }

test.each<[string, ActiveFilter[], string, string | null]>([
  ['one fendle', [garden], 'No places in Home / Garden', null],
  ['one other filter', [open], 'Nothing matches', 'Open'],
  ['a fendle and a state', [garden, open], 'Nothing matches', 'Garden · Open'],
  ['two fendles', [garden, trips], 'Nothing matches', 'Garden · Trips'],
])(
  'shows a message in a list of places that is empty because of %s',
  (_filters, filters, headline, subLine) => {
    expect(emptyStateCopy('places', filters)).toEqual({ headline, subLine })
  },
)
