import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { FENDLE_STATION_PIGMENTS } from './colour'
import { coloursAfterPlan, planMissingColours, usedStations, withNoteCounts } from './colourSettle'
import { FENDLE_STATIONS } from './stations'

test('gives unused colours to fendles without one, starting with the fendle that has the most notes', () => {
  const tops = withNoteCounts(
    [
      { id: idFrom('a'), name: 'Art', color: null },
      { id: idFrom('b'), name: 'Books', color: '#a32a16' },
      { id: idFrom('c'), name: 'Cooking', color: null },
      { id: idFrom('d'), name: 'Diary', color: '#8a8a8a' },
    ],
    new Map([['c', 7]]),
  )
  const planned = planMissingColours(tops)
  expect(planned).toEqual([
    { id: 'c', color: FENDLE_STATION_PIGMENTS.ochre },
    { id: 'a', color: FENDLE_STATION_PIGMENTS.fern },
  ])
  expect(Object.fromEntries(coloursAfterPlan(tops, planned))).toEqual({
    a: FENDLE_STATION_PIGMENTS.fern,
    b: '#a32a16',
    c: FENDLE_STATION_PIGMENTS.ochre,
    d: '#8a8a8a',
  })
})

test('leaves the thirteenth fendle without a colour', () => {
  const tops = Array.from({ length: 13 }, (_, i) => ({
    id: idFrom(String(i).padStart(2, '0')),
    name: 'Same',
    color: null,
    count: 0,
  }))
  const planned = planMissingColours(tops)
  expect(planned.map(({ id }) => id)).toEqual(tops.slice(0, 12).map(({ id }) => id))
  expect(usedStations(planned)).toEqual(new Set(FENDLE_STATIONS))
})
