import type { LoggedChange } from '@fendles/core/wire/librarian'
import { expect, test } from 'vitest'
import { changeDays } from './changeDays'

const MOMENT = { now: new Date('2026-03-05T08:00:00Z'), zone: 'Europe/Stockholm' }

const change = (appliedAt: string, more: Partial<LoggedChange> = {}): LoggedChange => ({
  id: appliedAt,
  opType: 'move_item',
  summary: 'Moved “Soil”',
  detail: null,
  rationale: null,
  madeBy: 'librarian',
  threadId: null,
  changeSetId: 'set',
  status: 'applied',
  appliedAt,
  createdAt: '2026-01-01T00:00:00Z',
  ...more,
})

const daysOf = (...changes: LoggedChange[]) =>
  changeDays({ changes, merges: [], mergesSince: '' }, MOMENT)

test.each([
  ['Today', 'earlier today', '2026-03-05T02:00:00Z'],
  ['Today', 'tomorrow, according to this device’s slow clock', '2026-03-06T02:00:00Z'],
  ['Yesterday', 'yesterday, only nine hours ago', '2026-03-04T22:30:00Z'],
  ['Tue 3 Feb', '30 days ago', '2026-02-03T12:00:00Z'],
])('lists a change under “%s” if it was made %s', (label, _when, appliedAt) => {
  expect(daysOf(change(appliedAt))[0]?.label).toBe(label)
})

test('leaves out changes made more than 30 days ago', () => {
  expect(daysOf(change('2026-02-02T12:00:00Z'))).toEqual([])
})

const TODAY = '2026-03-05T07:00:00Z'

test.each([
  ['who made it', {}, 'Moved “Soil”', 'By the Librarian'],
  ['the reason', { rationale: ' Lime for the beds. ' }, 'Moved “Soil”', '“Lime for the beds.”'],
  [
    'no reason if the note’s name begins with it',
    { summary: 'Moved “Lime for the beds. Eleven…” to Soil', rationale: 'Lime for the beds.' },
    'Moved “Lime for the beds. Eleven…” to Soil',
    'By the Librarian',
  ],
  [
    'no reason that begins with the note’s shortened name',
    { summary: 'Moved “Lime for the…” to Soil', rationale: 'Lime for the beds.' },
    'Moved “Lime for the…” to Soil',
    'By the Librarian',
  ],
  [
    'that a connected app made it, and the reason',
    { madeBy: 'mcp', rationale: 'Lime' },
    'Moved “Soil”',
    'From a connected app · “Lime”',
  ],
  [
    'that it was made in a chat',
    { madeBy: 'someone', threadId: 'thread' },
    'Moved “Soil”',
    'From a chat',
  ],
  [
    'no due date if the task is now due on the day of the change',
    { detail: { day: '2026-03-05' } },
    'Moved “Soil”',
    'By the Librarian',
  ],
  [
    'the new due date and time',
    { detail: { day: '2026-03-06', time: '15:00' } },
    'Moved “Soil” · tomorrow, 3pm',
    'By the Librarian',
  ],
  [
    'the date on which a book was finished',
    { detail: { stateAt: '2026-03-01T12:00:00Z' } },
    'Moved “Soil” · 1 Mar',
    'By the Librarian',
  ],
])('a change shows %s', (_what, more, title, evidence) => {
  expect(daysOf(change(TODAY, more))[0]?.events[0]).toMatchObject({ title, evidence })
})

test('lists merges among the changes, except merges older than the changes read so far', () => {
  const merge = (id: string, acceptedAt: string, undoneAt: string | null) => ({
    id,
    foldedTitle: 'Plums',
    intoTitle: 'Plum jam',
    acceptedAt,
    undoneAt,
    undoable: false,
  })
  const merges = [
    merge('b', '2026-03-05T06:30:00Z', null),
    merge('d', '2026-03-04T06:30:00Z', TODAY),
  ]
  const changes = [change(TODAY, { id: 'a' }), change('2026-03-05T06:00:00Z', { id: 'c' })]
  const eventsWith = (mergesSince: string) =>
    changeDays({ changes, merges, mergesSince }, MOMENT).map(({ events }) =>
      events.map(({ id, state }) => `${id} ${state}`),
    )
  expect(eventsWith('')).toEqual([['a done', 'b stays', 'c done'], ['d undone']])
  expect(eventsWith('2026-03-05T06:00:00Z')).toEqual([['a done', 'b stays', 'c done']])
})
