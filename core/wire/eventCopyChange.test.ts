import { expect, test } from 'vitest'
import { eventCopyChangeSchema } from './eventCopyChange'

const occurrence = {
  kind: 'occurrence',
  entityId: 'a',
  occurrenceOf: 'b',
  occurrenceStart: '2027-02-01',
}

test.each([
  [{ kind: 'one_off', entityId: 'a', to: { repeatRule: null, venueEntityId: null } }, []],
  [{ kind: 'series', entityId: 'a', to: { repeatRule: 'FREQ=DAILY' } }, []],
  [{ kind: 'series', entityId: 'a', from: {}, to: { name: 'Choir' } }, []],
  [{ ...occurrence, to: { overridden: ['name'] } }, []],
  [
    { kind: 'series', entityId: 'a', from: {}, to: { repeatRule: null } },
    ['a series needs its repeat rule; to stop a repeat, send the event as one_off'],
  ],
  [{ kind: 'series', entityId: 'a', to: {} }, ['a series needs its repeat rule']],
  [
    { kind: 'one_off', entityId: 'a', to: { venueEntityId: 'v', repeatRule: 'FREQ=DAILY' } },
    ['a copy only clears a place, it never sets one', 'only a series has a repeat rule'],
  ],
  [
    { ...occurrence, occurrenceOf: 'a', occurrenceStart: undefined, to: {} },
    [
      'an occurrence needs its series and its original start',
      'an occurrence is not its own series',
    ],
  ],
  [
    { ...occurrence, kind: 'one_off', to: { overridden: ['name'] } },
    ['only an occurrence names a series', 'only an occurrence overrides its series'],
  ],
])('reports the problems of %j', (change, messages) => {
  const result = eventCopyChangeSchema.safeParse(change)
  expect(result.error?.issues.map(({ message }) => message) ?? []).toEqual(messages)
})
