import { expect, test } from 'vitest'
import { eventCopyChangeSchema } from './eventCopyChange'

const occurrence = {
  kind: 'occurrence',
  entityId: 'a',
  occurrenceOf: 'b',
  occurrenceStart: '2027-02-01',
}

test.each([
  [
    'a single event whose place was removed',
    { kind: 'one_off', entityId: 'a', to: { repeatRule: null, venueEntityId: null } },
  ],
  ['a new series', { kind: 'series', entityId: 'a', to: { repeatRule: 'FREQ=DAILY' } }],
  ['a renamed series', { kind: 'series', entityId: 'a', from: {}, to: { name: 'Choir' } }],
  ['a renamed occurrence of a series', { ...occurrence, to: { overridden: ['name'] } }],
])('accepts %s', (_what, change) => {
  expect(eventCopyChangeSchema.safeParse(change).success).toBe(true)
})

test.each([
  [
    'a series whose repeat rule is removed',
    { kind: 'series', entityId: 'a', from: {}, to: { repeatRule: null } },
    ['a series needs its repeat rule; to stop a repeat, send the event as one_off'],
  ],
  [
    'a new series without a repeat rule',
    { kind: 'series', entityId: 'a', to: {} },
    ['a series needs its repeat rule'],
  ],
  [
    'a single event with a place and a repeat rule',
    { kind: 'one_off', entityId: 'a', to: { venueEntityId: 'v', repeatRule: 'FREQ=DAILY' } },
    ['a copy only clears a place, it never sets one', 'only a series has a repeat rule'],
  ],
  [
    'an occurrence that belongs to itself and has no start',
    { ...occurrence, occurrenceOf: 'a', occurrenceStart: undefined, to: {} },
    [
      'an occurrence needs its series and its original start',
      'an occurrence is not its own series',
    ],
  ],
  [
    'a single event that belongs to a series',
    { ...occurrence, kind: 'one_off', to: { overridden: ['name'] } },
    ['only an occurrence names a series', 'only an occurrence overrides its series'],
  ],
])('refuses %s', (_what, change, messages) => {
  const { error } = eventCopyChangeSchema.safeParse(change)
  expect(error?.issues.map(({ message }) => message)).toEqual(messages)
})
