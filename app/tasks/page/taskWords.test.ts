import { expect, test } from 'vitest'
import { repeatRowWords } from './taskWords'

const NOW = Date.parse('2026-03-04T23:30:00Z')
const FRIDAYS = {
  dueOn: '2026-03-06',
  recurrence: 'FREQ=WEEKLY;BYDAY=FR',
  state: 'open',
  stateAt: null,
  parentTaskId: null,
} as const

test.each([
  ['open', FRIDAYS, 'UTC', { text: 'Every Friday', fact: 'Then: Fri 13' }],
  ['late', { ...FRIDAYS, dueOn: '2026-02-20' }, 'UTC', { fact: 'Then: Fri 6' }],
  [
    'done',
    { ...FRIDAYS, state: 'done', stateAt: '2026-03-04T12:00:00Z' } as const,
    'UTC',
    { fact: 'Comes again: Fri 13' },
  ],
  [
    'every day, late in the evening',
    { ...FRIDAYS, recurrence: 'FREQ=DAILY', dueOn: '2026-03-04' },
    'UTC',
    { fact: 'Then: Tomorrow' },
  ],
  [
    'the same moment, where it is tomorrow already',
    { ...FRIDAYS, recurrence: 'FREQ=DAILY', dueOn: '2026-03-04' },
    'Asia/Tokyo',
    { fact: 'Then: Tomorrow' },
  ],
  ['without a repeat', { ...FRIDAYS, recurrence: null }, 'UTC', { text: 'Never' }],
])('%s', (_case, task, zone, words) => {
  expect(repeatRowWords(task, { now: NOW, zone })).toMatchObject(words)
})
