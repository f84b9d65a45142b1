import { expect, test } from 'vitest'
import { thingExpectationSchema, thingFieldsMatch } from './thingExpectation'

test.each([
  ['nothing expected', { state: 'read' }, {}, true],
  ['no state', {}, { state: null }, true],
  ['another state', { state: 'read' }, { state: null }, false],
  [
    'keys in another order',
    { attributes: { a: [{ c: 1, d: null }], b: 2 } },
    { attributes: { b: 2, a: [{ d: null, c: 1 }] } },
    true,
  ],
  ['a list in another order', { attributes: { a: [1, 2] } }, { attributes: { a: [2, 1] } }, false],
  [
    'the same instant in another time zone',
    { stateAt: '2024-05-01T10:00:00Z' },
    { stateAt: '2024-05-01T12:00:00+02:00' },
    true,
  ],
  ['a date object', { endsAt: new Date(0) }, { endsAt: '1970-01-01 00:00:00+00' }, true],
  [
    'another instant',
    { endsAt: '2024-05-01T10:00:00Z' },
    { endsAt: '2024-05-01T10:00:01Z' },
    false,
  ],
  ['an unreadable time', { stateAt: 'soon' }, { stateAt: 'soon' }, true],
  ['the same minute with seconds of zero', { dueTime: '09:30:00.000' }, { dueTime: '09:30' }, true],
  ['the same minute with other seconds', { dueTime: '09:30:15' }, { dueTime: '09:30' }, false],
])('checks whether a thing is as expected: %s', (_case, current, expected, match) => {
  expect(thingFieldsMatch(current, expected)).toBe(match)
})

test('refuses fields it does not know', () => {
  expect(thingExpectationSchema.safeParse({ state: null, allDay: true }).success).toBe(true)
  expect(thingExpectationSchema.safeParse({ colour: 'red' }).success).toBe(false)
})
