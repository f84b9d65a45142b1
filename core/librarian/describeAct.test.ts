import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import type { ActFacts } from '../wire/librarian'
import { actLine, describeAct, movementLineWithVerb, NO_FACTS } from './describeAct'
import { recordedDay, recordedDayPhrase } from './recordedDay'

const now = new Date('2026-03-02T12:00:00Z')
const VIEWER = { now, zone: 'Europe/Stockholm' }
const fendle = (path: string) => {
  return { id: idFrom(path), name: path.split(' › ').at(-1) ?? '', path }
}

type Case = [
  opType: string,
  facts: Partial<ActFacts>,
  payload: Record<string, unknown>,
  expected: string,
]

const CASES: Case[] = [
  [
    'move_item',
    { name: 'Soil', from: [fendle('Inbox')], to: [fendle('Garden › Beds')] },
    {},
    'Soil | Move · Inbox → Garden › Beds | null',
  ],
  [
    'file_cluster',
    { name: 'Beds', path: 'Garden › Beds', notes: 30, from: [fendle('Garden')] },
    {},
    'Garden › Beds | New fendle · from Garden · 30 notes | 30 notes (leaving Garden) move here.',
  ],
  [
    'reparent_category',
    { name: 'Beds', from: [fendle('Garden')] },
    {},
    'Beds | Move · Garden → Top level | Everything in it moves too.',
  ],
  [
    'write_category_description',
    { name: 'Garden' },
    { description: 'Plants' },
    'Garden | Describe · Plants | Plants',
  ],
  ['archive_item', { name: 'Soil' }, {}, 'Soil | Archive | It moves to your archive.'],
  ['create_item', { name: 'Hi', to: [fendle('Trips')] }, {}, 'Hi | Create → Trips | It is added'],
  ['set_task_day', { name: 'Call' }, { day: '2026-03-03' }, 'Call | Day → Tue 3 Mar | null'],
  // Early morning in Tokyo is the previous evening in Stockholm.
  [
    'set_task_day',
    { name: 'Call' },
    { day: '2026-03-03', time: '03:00', timeZone: 'Asia/Tokyo' },
    'Call | Day → Mon 2 Mar · 7pm | null',
  ],
  ['set_task_day', { name: 'Call' }, { day: null }, 'Call | Day → No date | null'],
  [
    'set_entity_state',
    { name: 'Dune' },
    { state: 'read', stateAt: '2025-12-24T12:00:00Z' },
    'Dune | Mark → read · 24 Dec 2025 | null',
  ],
  ['delete_item', { name: 'Soil' }, { reasonLabel: 'Empty' }, 'Soil | Delete · Empty | Proposes'],
  ['rebuild_library', {}, { reason: 'Full Inbox.' }, 'A song | New shape | Full Inbox.'],
  // An act that this version of the app doesn't know.
  ['sing', {}, {}, 'A song | Change | null'],
]

test.each(CASES)('describes the act %s as "$3"', (opType, ...rest) => {
  const [facts, payload, expected] = rest
  const act = { opType, facts: { ...NO_FACTS, ...facts }, payload, summary: 'A song' }
  const description = describeAct(act, VIEWER)
  const text = [description.name, movementLineWithVerb(description), description.happens].join(
    ' | ',
  )
  expect(text.replace(/\| $/, '| null')).toContain(expected)
})

test('says how much a merge moves', () => {
  const facts = { name: 'Pantry', notes: 11, innerFendles: 2, to: [fendle('Kitchen')] }
  const act = { opType: 'merge_categories', facts: { ...NO_FACTS, ...facts }, payload: {} }
  const description = describeAct({ ...act, summary: '' }, VIEWER)
  expect(movementLineWithVerb(description)).toBe('Merge → Kitchen · 11 notes · 2 sub-fendles')
  expect(description.happens).toMatch(/^“Pantry” folds into “Kitchen”\./)
  expect(actLine('merge_categories', act, { isDone: true })).toBe(
    'Merged Pantry with 11 notes into Kitchen',
  )
})

test.each([
  ['the current day', { day: '2026-03-02' }, 'today'],
  ['a time on the next day', { day: '2026-03-03', time: '15:00' }, 'tomorrow, 3pm'],
  ['a day this week', { day: '2026-03-06' }, 'Fri'],
  ['a day that doesn’t exist', { day: '2026-02-30' }, null],
  ['a removed day', { day: null }, null],
  ['a due time in UTC', { dueAt: '2026-03-04T09:00:00Z' }, 'Wed, 10am'],
])('describes %s as %j', (_case, payload, phrase) => {
  const day = recordedDay(payload, VIEWER.zone)
  expect(day && recordedDayPhrase(day, '2026-03-02')).toBe(phrase)
})
