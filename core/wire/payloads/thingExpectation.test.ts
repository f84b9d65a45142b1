import { expect, test } from 'vitest'
import { thingExpectationSchema, thingFieldsMatch } from './thingExpectation'

test.each([
  ['a field without an expected value', { state: 'read' }, {}],
  ['a missing state instead of null', {}, { state: null }],
  [
    'keys in another order',
    { attributes: { a: [{ c: 1, d: null }], b: 2 } },
    { attributes: { b: 2, a: [{ d: null, c: 1 }] } },
  ],
  [
    'the same instant in another time zone',
    { stateAt: '2024-05-01T10:00:00Z' },
    { stateAt: '2024-05-01T12:00:00+02:00' },
  ],
  [
    'an instant as databases write it',
    { endsAt: '1970-01-01T00:00:00Z' },
    { endsAt: '1970-01-01 00:00:00+00' },
  ],
  ['the same invalid time', { stateAt: 'soon' }, { stateAt: 'soon' }],
  ['a time with zero seconds', { dueTime: '09:30:00.000' }, { dueTime: '09:30' }],
])('treats %s as unchanged', (_case, current, expected) => {
  expect(thingFieldsMatch(current, expected)).toBe(true)
})

test.each([
  ['another state', { state: 'read' }, { state: null }],
  ['a list in another order', { attributes: { a: [1, 2] } }, { attributes: { a: [2, 1] } }],
  ['another instant', { endsAt: '2024-05-01T10:00:00Z' }, { endsAt: '2024-05-01T10:00:01Z' }],
  ['a time with other seconds', { dueTime: '09:30:15' }, { dueTime: '09:30' }],
])('treats %s as a change', (_case, current, expected) => {
  expect(thingFieldsMatch(current, expected)).toBe(false)
})

test('refuses unknown fields', () => {
  expect(thingExpectationSchema.safeParse({ state: null, allDay: true }).success).toBe(true)
  expect(thingExpectationSchema.safeParse({ colour: 'red' }).success).toBe(false)
})
