import { expect, test } from 'vitest'
import { isoNow, laterRowTime, sixDigitTime, timeBound } from './rowTime'

test('isoNow writes six fraction digits', () => {
  expect(isoNow(new Date(1_700_000_000_123))).toBe('2023-11-14T22:13:20.123000Z')
})

test.each([
  ['adds missing digits', '2025-03-01T10:00:00Z', '2025-03-01T10:00:00.000000Z'],
  ['cuts further digits', '2025-03-01T10:00:00.1234567Z', '2025-03-01T10:00:00.123456Z'],
  ['converts a time with an offset', '2025-03-01T12:00:00+02:00', '2025-03-01T10:00:00.000000Z'],
  ['keeps an impossible date', '2025-99-01T12:00:00+02:00', '2025-99-01T12:00:00+02:00'],
  ['keeps text that isn’t a time', 'yesterday', 'yesterday'],
])('sixDigitTime %s', (_case, text, stored) => {
  expect(sixDigitTime(text)).toBe(stored)
})

test('timeBound accepts a Date or the text of a time, and refuses other text', () => {
  expect(timeBound('2025-03-01T10:00:00.5Z')).toBe('2025-03-01T10:00:00.500000Z')
  expect(timeBound('2025-03-01T12:00:00+02:00')).toBe('2025-03-01T10:00:00.000000Z')
  expect(timeBound(new Date(0))).toBe('1970-01-01T00:00:00.000000Z')
  expect(() => timeBound('yesterday')).toThrow('"yesterday" is not a time.')
})

test.each([
  ['replaces a time earlier than the previous one', '10:00:00.400000Z', '10:00:00.501000Z'],
  ['replaces a time equal to the previous one', '10:00:00.500000Z', '10:00:00.501000Z'],
  [
    'replaces a time in the same millisecond as the previous one',
    '10:00:00.500900Z',
    '10:00:00.501000Z',
  ],
  ['keeps a later time', '10:00:00.501000Z', '10:00:00.501000Z'],
  ['keeps text that isn’t a time', 'soon', 'soon'],
])('laterRowTime %s', (_case, clock, resultClock) => {
  const [time, result] = [`2025-03-01T${clock}`, `2025-03-01T${resultClock}`]
  expect(laterRowTime(time, '2025-03-01T10:00:00.500000Z')).toBe(result)
  expect(laterRowTime(time, null)).toBe(time)
  expect(laterRowTime(time, 'never')).toBe(time)
})
