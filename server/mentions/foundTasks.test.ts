import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startTestProvider, type TestProvider } from '../ai/testProvider'
import { noteOp, openTestAccount, type TestAccount, thingOp } from '../operations/testAccount'
import { note_documents } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'
import { tasksInText } from './tasksInText'

test.each([
  [
    '“todo” at the start of a line',
    'Party\ntodo call the plumber on Friday\nCake',
    ['call the plumber on Friday'],
  ],
  ['“to do” with a colon', '- TODO: buy nails\n- **To do:** paint', ['buy nails', 'paint']],
  [
    '“todo” in ordinary sentences',
    '# Todo list\nTo do the dishes takes long\nNothing todo\nTodoist is an app\nTodo:',
    [],
  ],
  ['“todo” in checklists and code', '- [ ] todo sweep\n```\ntodo: fix it\n```', []],
])('finds only the tasks in a text with %s', (_what, text, expected) => {
  const found = tasksInText(text, 'en-GB')
  expect(found.map(({ start, end }) => text.slice(start, end))).toEqual(expected)
})

test('doesn’t treat "todo" without a colon as a task in Spanish', () => {
  expect(tasksInText('Todo listo\nTodo: pan', 'es-ES')).toHaveLength(1)
})

let provider: TestProvider
let server: TestServer
let serverWithModel: TestServer
let anna: TestAccount

beforeAll(async () => {
  provider = await startTestProvider()
  server = await startTestServer()
  serverWithModel = await startTestServer({ ai: provider.settings })
})
afterAll(async () => {
  await server.stop()
  await serverWithModel.stop()
  provider.stop()
})
beforeEach(async () => {
  anna = await openTestAccount(server)
  await anna.allowAi()
})

const tasks = () =>
  anna.rows
    .where(things, Sql`"kind" = 'task' AND "deleted_at" IS NULL`)
    .map(({ name, due_on }) => [name, due_on])

test('finds the tasks in notes that were written while AI was off', async () => {
  await anna.allowAi('declined')
  const id = await anna.note('The flat\ntodo call the plumber')
  await expect.poll(() => anna.rows.find(note_documents, id)?.reading_behind_since).toBeNull()
  await anna.allowAi()
  await expect.poll(tasks).toEqual([['Call the plumber', null]])
})

test('keeps the time zone that a found task names', async () => {
  await anna.note('The flat\ntodo call the bank tomorrow at 9am New York time')
  const due = () =>
    anna.rows
      .where(things, Sql`"kind" = 'task'`)
      .map(({ due_time, due_zone }) => [due_time, due_zone])
  await expect.poll(due).toEqual([['09:00', 'America/New_York']])
})

test('updates a found task when its note changes, until the person deletes the task', async () => {
  const id = newId()
  let content = ''
  const write = (next: string) => {
    const base = content
    content = next
    return anna.push(
      noteOp(id, { content, ...(base ? { contentBase: base } : { source: 'text' }) }),
    )
  }
  const tomorrow = shiftDay(dayKeyInZone(new Date(), 'UTC'), 1)
  await write('Flat\ntodo call the plumber')
  await expect.poll(tasks).toEqual([['Call the plumber', null]])
  await write('The flat\ntodo call the plumber tomorrow')
  await expect.poll(tasks).toEqual([['Call the plumber', tomorrow]])
  await write('The flat')
  await expect.poll(tasks).toEqual([])
  await write('The flat\ntodo call the plumber tomorrow')
  await expect.poll(tasks).toEqual([['Call the plumber', tomorrow]])

  const [task] = anna.rows.where(things, Sql`"kind" = 'task'`)
  await anna.push({ entity: 'entity', entityId: task?.id ?? '', op: 'delete' })
  await write('The flat\ntodo call the plumber tomorrow, please\ntodo pay')
  await expect.poll(tasks).toEqual([['Pay', null]])
  expect(anna.rows.find(notes, id)?.deleted_at).toBeNull()
})

test('a found task keeps its date when a typo in its line is corrected, and isn’t copied with the note', async () => {
  const id = await anna.note('Flat\ntodo call the plumer')
  await expect.poll(tasks).toEqual([['Call the plumer', null]])
  const [task] = anna.rows.where(things, Sql`"kind" = 'task'`)
  await anna.push(thingOp(task?.id ?? '', { dueOn: '2030-01-02', origin: 'person' }))

  const content = 'Flat\ntodo call the plumber'
  await anna.push(noteOp(id, { content, contentBase: 'Flat\ntodo call the plumer' }))
  await expect.poll(tasks).toEqual([['Call the plumber', '2030-01-02']])

  const copy = newId()
  const body = { id: copy, content, title: null }
  await anna.ask(paths.note.duplicate(id), { method: 'POST', body })
  await anna.push(noteOp(copy, { content: `${content}\ntodo pay`, contentBase: content }))
  await expect.poll(tasks).toContainEqual(['Pay', null])
  expect(tasks()).toHaveLength(2)
})

test('adds tasks that a language model found, if the note contains their text', async () => {
  anna = await openTestAccount(serverWithModel)
  await anna.allowAi()
  provider.answer = (_material, question) =>
    question === 'named_things'
      ? {
          things: [],
          tasks: [
            'Ring Ana tomorrow',
            'Ring Bo',
            // These are already tasks.
            'todo pay the rent',
            '- [ ] sweep',
            // These aren't in the note, or only as part of a word or number.
            'Buy a boat',
            'at is',
            '2',
          ],
        }
      : { fendle_paths: [], new_fendle: null, confidence: 0, title: null }
  const [id, short] = [newId(), newId()]
  const content =
    'The flat is cold, 5.2 degrees.\nRing Ana tomorrow\ntodo pay the rent\n- [ ] sweep'
  await anna.push(noteOp(id, { content, source: 'text' }))
  await expect
    .poll(() =>
      tasks()
        .map(([name]) => name)
        .sort(),
    )
    .toEqual(['Pay the rent', 'Ring Ana'])

  // If `anchor_text` were the whole text, the app would show this note only as a task.
  const typedOffline = { clientUpdatedAt: '2026-03-02T12:00:00Z' }
  await anna.push(noteOp(short, { content: 'Ring Ana tomorrow', source: 'text' }, typedOffline))
  const anchors = () =>
    anna.rows.where(thingLinks, Sql`"item_id" = ?`, short).map((link) => link.anchor_text)
  await expect.poll(anchors).toEqual([null])
  const written = 'Ring Ana tomorrow\nShe has the key'
  await anna.push(noteOp(short, { content: written, contentBase: 'Ring Ana tomorrow' }))
  await expect.poll(anchors).toEqual(['Ring Ana tomorrow'])
  // "Tomorrow" is still the day after it was typed.
  expect(tasks()).toContainEqual(['Ring Ana', '2026-03-03'])
  await anna.push(noteOp(short, { content: 'Ring Ana tomorrow', contentBase: written }))
  await expect.poll(anchors).toEqual([null])
  await anna.push(noteOp(short, { content: 'Ring Bo', contentBase: 'Ring Ana tomorrow' }))
  await expect.poll(tasks).toContainEqual(['Ring Bo', null])
  expect(anchors()).toEqual([null])
})
