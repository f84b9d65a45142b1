import { linkRow, noteRow, thingRow } from '@fendles/client/database/testRows'
import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { startTestServer, type TestServer } from '../../testServer'
import { findAgenda } from './agenda'

// A Thursday.
const clock = { now: new Date('2026-12-31T10:00:00Z'), zone: 'Europe/Berlin', dayFirst: true }

let server: TestServer
let rows: AccountRows

beforeAll(async () => {
  server = await startTestServer()
  const { db } = server.context
  const [anna, ben] = [await server.person('anna'), await server.person('ben')]
  rows = accountRows(db, anna.userId)
  function addTask(name: string, due_on: string | null, { more = {}, status = 'open' } = {}) {
    rows.insert(notes, noteRow({ id: `note ${name}`, user_id: anna.userId, status }))
    rows.insert(things, thingRow({ id: name, name, kind: 'task', due_on, ...more }))
    rows.insert(thingLinks, linkRow(`note ${name}`, name))
  }
  addTask('Book the hairdresser', '2027-01-01', { more: { due_time: '15:00' } })
  addTask('Call Ann', '2026-12-30')
  addTask('Water the plants', '2026-12-31')
  addTask('Return the books', '2027-01-04')
  addTask('Paint the shed', null)
  addTask('Buy a tent', '2027-01-01', { more: { state: 'done' } })
  addTask('Sell the car', '2027-01-01', { status: 'archived' })
  const event = (name: string, starts_at: string, more = {}) =>
    thingRow({ id: name, name, kind: 'event', starts_at, timezone: 'Europe/Berlin', ...more })
  rows.insert(things, event('Choir', '2026-12-04T18:00:00Z', { repeat_rule: 'FREQ=WEEKLY' }))
  rows.insert(things, event('Brunch', '2027-01-02T10:00:00Z'))
  const others = accountRows(db, ben.userId)
  others.insert(things, event('Yoga', '2027-01-01T10:00:00Z'))
})
afterAll(() => server.stop())

test.each([
  [
    'What do I have to do tomorrow?',
    'You have 1 open task and 1 event tomorrow',
    ['Book the hairdresser (3pm)', 'Choir (7pm)'],
  ],
  ['Tomorrow?', 'You have 1 open task and 1 event tomorrow', null],
  ['What’s due today?', 'You have 2 open tasks today', ['Call Ann (Wed)', 'Water the plants']],
  ['Any appointments on Saturday?', 'You have 1 event on Saturday', ['Brunch (11am)']],
  ['What is planned for Sunday?', 'You have no tasks or events on Sunday', []],
  [
    'What is planned for next week?',
    'You have 1 open task and 1 event next week',
    ['Return the books (Mon 4 Jan 2027)', 'Choir (8 Jan 2027, 7pm)'],
  ],
  ['What do I have to do this month?', 'You have 2 open tasks this month', null],
  ['What do I have this month?', 'You have 2 open tasks this month', null],
  ['What have I got on tomorrow?', 'You have 1 open task and 1 event tomorrow', null],
  ['Which deadlines do I have in January?', 'You have 2 open tasks and 6 events in January', null],
  ['My tasks for March', 'You have 4 events in March', null],
  ['What is planned for Friday next week?', 'You have 1 event on Friday next week', null],
  ['What are my open tasks?', 'You have 5 open tasks', null],
])('answers "%s" with tasks and events', async (question, heading, lines) => {
  const agenda = await findAgenda(rows, question, clock)
  expect(agenda?.heading).toBe(heading)
  const all = [...(agenda?.tasks ?? []).map(({ text }) => text), ...(agenda?.events ?? [])]
  if (lines) expect(all).toEqual(lines)
})

test('names the note of each task', async () => {
  const agenda = await findAgenda(rows, 'What do I have to do tomorrow?', clock)
  expect(agenda?.tasks.map(({ noteId }) => noteId)).toEqual([idFrom('note Book the hairdresser')])
})

test.each([
  'Today?',
  'What did I save yesterday?',
  'What did I save on 5 November?',
  'What notes do I have this month?',
  'What did I do in February?',
  'What do I need for the party tomorrow?',
  'What did I write about the tasks of the choir?',
])('doesn’t take "%s" as a question about tasks and events', async (question) => {
  expect(await findAgenda(rows, question, clock)).toBeNull()
})
