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
  ['in the night', '2026-03-05T02:00:00Z', 'Today'],
  ['by a clock that runs ahead', '2026-03-06T02:00:00Z', 'Today'],
  ['before midnight here, nine hours ago', '2026-03-04T22:30:00Z', 'Yesterday'],
  ['30 days ago', '2026-02-03T12:00:00Z', 'Tue 3 Feb'],
  ['31 days ago', '2026-02-02T12:00:00Z', undefined],
])('a change made $0 is listed under: $2', (_case, appliedAt, label) => {
  expect(daysOf(change(appliedAt))[0]?.label).toBe(label)
})

const TODAY = '2026-03-05T07:00:00Z'

test.each([
  [{}, 'Moved “Soil”', 'By the Librarian'],
  [{ rationale: ' Lime for the beds. ' }, 'Moved “Soil”', '“Lime for the beds.”'],
  [
    { summary: 'Moved “Lime for the beds. Eleven…” to Soil', rationale: 'Lime for the beds.' },
    'Moved “Lime for the beds. Eleven…” to Soil',
    'By the Librarian',
  ],
  [
    { summary: 'Moved “Lime for the…” to Soil', rationale: 'Lime for the beds.' },
    'Moved “Lime for the…” to Soil',
    'By the Librarian',
  ],
  [{ madeBy: 'mcp', rationale: 'Lime' }, 'Moved “Soil”', 'From a connected app · “Lime”'],
  [{ madeBy: 'someone', threadId: 'thread' }, 'Moved “Soil”', 'From a chat'],
  [{ detail: { day: '2026-03-05' } }, 'Moved “Soil”', 'By the Librarian'],
  [
    { detail: { day: '2026-03-06', time: '15:00' } },
    'Moved “Soil” · tomorrow, 3pm',
    'By the Librarian',
  ],
  [{ detail: { stateAt: '2026-03-01T12:00:00Z' } }, 'Moved “Soil” · 1 Mar', 'By the Librarian'],
])('describes %j as "%s", and below it "%s"', (more, title, evidence) => {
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
  const shown = (mergesSince: string) =>
    changeDays({ changes, merges, mergesSince }, MOMENT).map(({ events }) =>
      events.map(({ id, state }) => `${id} ${state}`),
    )
  expect(shown('')).toEqual([['a done', 'b stays', 'c done'], ['d undone']])
  expect(shown('2026-03-05T06:00:00Z')).toEqual([['a done', 'b stays', 'c done']])
})
