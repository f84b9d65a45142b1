import { expect, test } from 'vitest'
import { deriveActionDiff } from './actionDiff'
import { recordedDay, recordedDayPhrase } from './recordedDay'

const now = new Date('2026-03-02T12:00:00Z')
const VIEWER = { now, zone: 'Europe/Stockholm' }
const DUE = { taskName: 'Call Ann', day: '2026-03-03' }

test.each([
  [
    'move_item',
    { itemTitle: 'Soil', categoryPaths: ['Garden › Beds', 'Kitchen'] },
    'Move',
    'Soil',
    'Garden › Beds, Kitchen',
  ],
  ['move_item', { content: 'Soil', title: 'Old', toCategory: 'Garden' }, 'Move', 'Soil', 'Garden'],
  [
    'reparent_category',
    { categoryName: 'Beds', fromParentName: 'Garden' },
    'Reparent Beds',
    'Garden',
    'Top level',
  ],
  ['reparent_category', {}, 'Reparent', null, 'Top level'],
  [
    'create_category',
    { name: 'Beds', parentPath: 'Home › Garden' },
    'New fendle',
    null,
    'Home › Garden › Beds',
  ],
  ['create_category', { parentPath: 'Garden' }, 'New fendle', null, null],
  [
    'file_cluster',
    { name: 'Soil', itemCount: 1, leaving: 'Inbox' },
    'New fendle',
    '1 note (leaving Inbox)',
    'Soil',
  ],
  ['file_cluster', { name: 'Soil', leaving: 'Inbox' }, 'New fendle', null, 'Soil'],
  ['merge_items', { candidateTitle: 'Two', primaryTitle: 'One' }, 'Merge notes', 'Two', 'One'],
  ['set_task_day', DUE, 'Day', 'Call Ann', 'Tue 3 Mar'],
  [
    'set_task_day',
    { ...DUE, time: '24:00', timeZone: 'Asia/Tokyo' },
    'Day',
    'Call Ann',
    'Tue 3 Mar',
  ],
  // Early morning in Tokyo is the evening before here.
  [
    'set_task_day',
    { ...DUE, time: '03:00', timeZone: 'Asia/Tokyo' },
    'Day',
    'Call Ann',
    'Mon 2 Mar · 7pm',
  ],
  ['set_task_day', { day: null }, 'Day', null, 'No date'],
  ['set_task_day', { day: '2026-02-30' }, 'Day', null, null],
  ['set_due_date', { dueAt: null }, 'Day', null, 'No date'],
  ['set_due_date', { scheduledFor: null }, 'Day', null, null],
  ['set_due_date', { dueAt: '2026-03-04T09:00:00Z' }, 'Day', null, 'Wed 4 Mar · 10am'],
  [
    'set_entity_state',
    { entityName: 'Dune', state: 'read', recordsDate: true },
    'Mark',
    'Dune',
    'read · today',
  ],
  ['set_entity_state', { state: 'read', recordsDate: true, stateAt: 'soon' }, 'Mark', null, 'read'],
  [
    'set_entity_state',
    { state: 'read', recordsDate: true, stateAt: '2025-12-24T12:00:00Z' },
    'Mark',
    null,
    'read · 24 Dec 2025',
  ],
  ['set_entity_state', { state: null }, 'Mark', null, 'state cleared, date cleared'],
  ['set_entity_state', { state: ' ' }, 'Mark', null, null],
  ['sing', { title: 'Song' }, 'Change', null, null],
  ['move_item', null, 'Move', null, null],
])('%s %j', (opType, payload, label, before, after) => {
  expect(deriveActionDiff({ opType, payload }, VIEWER)).toMatchObject({ label, before, after })
})

test.each([
  [{ day: '2026-03-02' }, 'today'],
  [{ day: '2026-03-03', time: '15:00' }, 'tomorrow, 3pm'],
  [{ day: '2026-03-06' }, 'Fri'],
  [{ day: null }, null],
])('%j within a line is %s', (payload, phrase) => {
  const day = recordedDay(payload, VIEWER.zone)
  expect(day && recordedDayPhrase(day, '2026-03-02')).toBe(phrase)
})
