import { expect, test } from 'vitest'
import {
  applyPicked,
  carrierFor,
  fieldStillThere,
  fieldsOf,
  openingField,
  pillLabel,
  type WhenField,
} from './whenSheet'
import { setWholeDay, timedSpan } from './whenSpan'

const span = timedSpan('2024-05-03', 540)
const fields: WhenField[] = ['startDay', 'startTime', 'endDay', 'endTime']

test('pills say what they change', () => {
  expect(fields.map((field) => pillLabel(span, field, '2024-05-01'))).toEqual([
    'Starts, day, Fri 3 May. Change',
    'Starts, time, 9am. Change',
    'Ends, day, Fri 3 May. Change',
    'Ends, time, 10am. Change',
  ])
})

test('a whole day has no times', () => {
  const wholeDay = setWholeDay(span, true)
  expect(fieldsOf(wholeDay)).toEqual({ starts: ['startDay'], ends: ['endDay'] })
  expect(fields.filter((field) => fieldStillThere(wholeDay, field))).toEqual(['startDay', 'endDay'])
  expect([openingField(span, 'time'), openingField(wholeDay, 'time')]).toEqual([
    'startTime',
    'startDay',
  ])
})

test.each([
  ['startDay', new Date(2024, 4, 10), timedSpan('2024-05-10', 540)],
  ['startTime', new Date(2024, 4, 3, 10, 30), timedSpan('2024-05-03', 630)],
  ['endDay', new Date(2024, 4, 4), { ...span, endDay: '2024-05-04' }],
  ['endTime', new Date(2024, 4, 3, 12, 15), { ...span, endMinute: 735 }],
] as const)('a picked %s', (field, picked, changed) => {
  expect(applyPicked(span, field, picked)).toEqual(changed)
  expect(carrierFor(applyPicked(span, field, picked), field)).toEqual(picked)
  expect(applyPicked(span, field, carrierFor(span, field))).toEqual(span)
  expect(applyPicked(span, field, new Date(Number.NaN))).toBe(span)
})

test('a year that is still being typed does no harm', () => {
  const year2 = carrierFor(timedSpan('0002-05-03', 540), 'startDay')
  expect(applyPicked(span, 'startDay', year2)).toEqual(timedSpan('0002-05-03', 540))
  expect(applyPicked(span, 'startDay', new Date(20245, 4, 3))).toBe(span)
})
