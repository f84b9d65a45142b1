import { expect, test } from 'vitest'
import {
  fieldStillThere,
  fieldsOf,
  openingField,
  pillLabel,
  type WhenField,
  withDay,
  withMinute,
} from './whenSheet'
import { setWholeDay, timedSpan } from './whenSpan'

const span = timedSpan('2024-05-03', 540)
const fields: WhenField[] = ['startDay', 'startTime', 'endDay', 'endTime']

test('labels each field with what it changes', () => {
  expect(fields.map((field) => pillLabel(span, field, '2024-05-01'))).toEqual([
    'Starts, day, Fri 3 May. Change',
    'Starts, time, 9am. Change',
    'Ends, day, Fri 3 May. Change',
    'Ends, time, 10am. Change',
  ])
})

test('shows no times for an all-day event', () => {
  const wholeDay = setWholeDay(span, true)
  expect(fieldsOf(wholeDay)).toEqual({ starts: ['startDay'], ends: ['endDay'] })
  expect(fields.filter((field) => fieldStillThere(wholeDay, field))).toEqual(['startDay', 'endDay'])
  expect([openingField(span, 'time'), openingField(wholeDay, 'time')]).toEqual([
    'startTime',
    'startDay',
  ])
})

test('changes the value of each field, and moves the end with the start', () => {
  expect(withDay(span, 'startDay', '2024-05-10')).toEqual(timedSpan('2024-05-10', 540))
  expect(withMinute(span, 'startTime', 630)).toEqual(timedSpan('2024-05-03', 630))
  expect(withDay(span, 'endDay', '2024-05-04')).toEqual({ ...span, endDay: '2024-05-04' })
  expect(withMinute(span, 'endTime', 735)).toEqual({ ...span, endMinute: 735 })
})
