import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import {
  chosenNoteIdSql,
  hasOpenTaskSql,
  isStaleFindSql,
  openTaskCountSql,
  typedTaskSql,
} from '@fendles/core/tasks/taskConditions'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { makeRead, type Read, readOnce } from '../makeRead'
import { unpackRows } from '../packedRead'
import {
  doneOnDaysRead,
  doneTasksRead,
  openChecklistsRead,
  openTasksRead,
  openTasksWithThingRead,
  packedOpenTasksRead,
  reopenedTasksRead,
  storedDueDateCondition,
} from './taskReads'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())
beforeEach(async () => {
  for (const table of ['items', 'entities', 'item_entities', 'item_categories']) {
    await db.execute(Sql`DELETE FROM ${quoteIdent(table)}`)
  }
})

type Values = Record<string, string | number | null>

async function add(table: string, values: Values) {
  const row = { created_at: '2026-10-01T10:00:00Z', updated_at: '2026-10-01T10:00:00Z', ...values }
  const names = Object.keys(row)
  const marks = joinSql(names.map(() => Sql`?`))
  await db.execute(
    Sql`INSERT INTO ${quoteIdent(table)} (${joinSql(names.map(quoteIdent))}) VALUES (${marks})`,
    Object.values(row),
  )
}

function addNote(id: string, values: Values = {}) {
  const required = { user_id: 'me', content: id, source: 'text', client_updated_at: '2026' }
  return add('items', { id, ...required, ...values })
}

async function addTask(id: string, noteId: string | null, values: Values = {}) {
  await add('entities', { id, name: id, kind: 'task', normalized_name: id, ...values })
  if (noteId !== null) await link(noteId, id)
}

function link(noteId: string, taskId: string, values: Values = {}) {
  return add('item_entities', {
    id: `${noteId}/${taskId}`,
    item_id: noteId,
    entity_id: taskId,
    created_by: 'user',
    ...values,
  })
}

async function idsOf(read: Read<{ id: string }>) {
  return (await readOnce(db, read)).map(({ id }) => id)
}

async function valueFor(id: string, expression: Sql) {
  const from = Sql`FROM items n LEFT JOIN entities e ON e.id = ? WHERE n.id = 'n'`
  return (await db.get<{ value: unknown }>(Sql`SELECT ${expression} AS value ${from}`, [id]))?.value
}

test('lists open tasks by due date, except unedited imports and tasks of archived notes', async () => {
  await addNote('n')
  await addNote('archived', { status: 'archived' })
  await addTask('undated', 'n')
  await addTask('timed', 'n', { due_on: '2026-10-02', due_time: '09:00' })
  await addTask('whole day', 'n', { due_on: '2026-10-02' })
  await addTask('done', 'n', { state: 'done' })
  await addTask('deleted', 'n', { deleted_at: '2026' })
  await addTask('of an archived note', 'archived')
  await addTask('imported', 'n', { origin: 'imported' })
  await addTask('import with an edited line', 'n', { origin: 'imported', state: 'open' })
  await addTask('edited line', 'n', {
    parent_entity_id: 'import with an edited line',
    origin: 'person',
  })
  await addTask('line under a done task', 'n', { parent_entity_id: 'done' })
  // Hidden while the task it was made from is listed.
  await addTask('made from an open task', 'n', { converted_from_id: 'undated' })
  await addTask('made from a done task', 'n', { converted_from_id: 'done' })

  expect(await idsOf(openTasksRead())).toEqual([
    'whole day',
    'timed',
    'import with an edited line',
    'line under a done task',
    'made from a done task',
    'undated',
  ])
  const inOnePiece = unpackRows(await readOnce(db, packedOpenTasksRead()))
  expect(inOnePiece).toEqual(await readOnce(db, openTasksRead()))
})

test.each([
  [
    'a task found more than 30 days after its note was saved is stale',
    { created_at: '2026-11-02T10:00:01Z' },
    1,
  ],
  [
    'a task found 30 days after its note was saved isn’t stale',
    { created_at: '2026-10-31T10:00:00Z' },
    0,
  ],
  ['a task that was more than 30 days overdue when found is stale', { due_on: '2026-08-31' }, 1],
  ['a task that was 30 days overdue when found isn’t stale', { due_on: '2026-09-01' }, 0],
  [
    // TASK_ORIGIN_MIGRATION_DAY is 16 September 2026.
    'a task found before 16 September 2026 is stale if it was more than 30 days overdue on that day',
    { created_at: '2026-01-01', due_on: '2026-08-16' },
    1,
  ],
  ['a task that the person created is never stale', { origin: 'person', due_on: '2020-01-01' }, 0],
  ['a task of unknown origin is never stale', { origin: null, due_on: '2020-01-01' }, 0],
])('%s', async (_case, values, stale) => {
  await addNote('n', { created_at: '2026-10-01T10:00:00Z' })
  await addTask('t', 'n', { origin: 'found', ...values })
  expect(await valueFor('t', isStaleFindSql(Sql`e`, Sql`n`))).toBe(stale)
})

test('a task belongs to the first note it was linked to, ignoring deleted notes', async () => {
  await addNote('gone', { deleted_at: '2026' })
  await addNote('n')
  await addNote('later')
  await addTask('t', 'later', { due_on: '2026-10-01' })
  await link('gone', 't', { created_at: '2026-01-01' })
  await link('n', 't', { created_at: '2026-02-01', anchor_text: 'T' })
  await addTask('line', null, { parent_entity_id: 't', due_on: '2026-10-02' })

  expect(await valueFor('line', chosenNoteIdSql(Sql`e`))).toBe('n')
  const counts = await db.getAll(Sql`SELECT id, ${openTaskCountSql(Sql`items`)} AS count,
    ${hasOpenTaskSql(Sql`items`)} AS linked FROM items
    WHERE deleted_at IS NULL ORDER BY id`)
  expect(counts).toEqual([
    { id: 'later', count: 0, linked: 1 },
    { id: 'n', count: 1, linked: 1 },
  ])
  expect(await readOnce(db, openTasksRead())).toMatchObject([
    { id: 't', noteId: 'n', anchorText: 'T', parentName: null },
    { id: 'line', noteId: 'n', anchorText: null, parentName: 't' },
  ])
})

test.each([
  ['a note that consists only of its task is a typed task', 'Buy milk \n', ['Buy milk'], 1],
  ['a note with text after its task isn’t a typed task', 'Buy milk\nand tea', ['Buy milk'], 0],
  [
    'a note whose task has two lines isn’t a typed task',
    'Buy milk\nand tea',
    ['Buy milk\nand tea'],
    0,
  ],
  ['a note with two tasks isn’t a typed task', 'Buy milk', ['Buy milk', 'Buy milk'], 0],
  ['a note with text before its task isn’t a typed task', 'Buy milk', ['milk'], 0],
  ['a note without a task isn’t a typed task', 'Buy milk', [], 0],
  ['an empty note isn’t a typed task', ' ', [''], 0],
])('%s', async (_case, content, anchors, typed) => {
  await addNote('n', { content })
  for (const [index, anchor_text] of anchors.entries()) {
    await addTask(`t${index}`, null)
    await link('n', `t${index}`, { anchor_text })
  }
  // A later occurrence of a repeating task makes no difference.
  await addTask('next', 'n', { recurring_parent_id: 't0' })
  expect(await valueFor('', typedTaskSql(Sql`n`))).toBe(typed)
})

test('a task with its own time zone is read if it is due up to two days before or after the requested day', async () => {
  await addNote('n')
  for (const day of ['07', '08', '09', '10', '11', '12', '13']) {
    await addTask(`pinned ${day}`, 'n', { due_on: `2024-03-${day}`, due_zone: 'Asia/Tokyo' })
    await addTask(`plain ${day}`, 'n', { due_on: `2024-03-${day}` })
  }
  const inWindow = async (start: string | null, end: string | null) => {
    const { sql, params } = storedDueDateCondition({ start, end })
    return idsOf(makeRead(Sql`SELECT id FROM entities WHERE ${sql} ORDER BY due_on, id`, params))
  }
  expect(await inWindow('2024-03-10', '2024-03-11')).toEqual([
    'pinned 08',
    'pinned 09',
    'pinned 10',
    'plain 10',
    'pinned 11',
    'pinned 12',
  ])
  expect(await inWindow(null, null)).toHaveLength(14)
})

test('finds tasks done on a day, using the due date if the completion time is unknown', async () => {
  await addNote('n')
  await addNote('other')
  await add('item_categories', { id: 'n/f', item_id: 'n', category_id: 'f' })
  const done = { state: 'done' }
  // In Berlin, 2 October begins at 22:00 UTC.
  await addTask('early', 'n', { ...done, state_at: '2026-10-01T22:30:00.000000Z' })
  await addTask('late', 'other', { ...done, state_at: '2026-10-02T21:59:59.999999Z' })
  await addTask('next day', 'n', { ...done, state_at: '2026-10-02T22:00:00.000000Z' })
  await addTask('by due day', 'n', { ...done, due_on: '2026-10-02' })
  await addTask('open', 'n', { due_on: '2026-10-02' })
  await addTask('line', 'n', {
    ...done,
    state_at: '2026-10-02T10:00:00.000000Z',
    parent_entity_id: 'early',
  })

  const onDay = (options = {}) =>
    idsOf(doneOnDaysRead('2026-10-02', '2026-10-03', 'Europe/Berlin', options))
  expect(await onDay()).toEqual(['late', 'line', 'early', 'by due day'])
  expect(await onDay({ tasksOnly: true, fendleIds: ['f'] })).toEqual(['early', 'by due day'])
  expect(await idsOf(doneTasksRead(9))).toEqual(['next day', 'late', 'early', 'by due day'])
  expect(await idsOf(doneTasksRead(1, ['f']))).toEqual(['next day'])
})

test('finds which of the given tasks are open again', async () => {
  await addNote('n')
  await add('item_categories', { id: 'n/f', item_id: 'n', category_id: 'f' })
  await addTask('open', 'n')
  await addTask('done', 'n', { state: 'done' })
  const given = ['open', 'done'].map((id) => idFrom<ThingId>(id))
  expect(await idsOf(reopenedTasksRead(given, null))).toEqual(['open'])
  expect(await idsOf(reopenedTasksRead(given, [idFrom('f')]))).toEqual(['open'])
  expect(await idsOf(reopenedTasksRead(given, [idFrom('elsewhere')]))).toEqual([])
  await db.execute(Sql`UPDATE entities SET deleted_at = '2026-10-03' WHERE id = 'open'`)
  expect(await idsOf(reopenedTasksRead(given, null))).toEqual([])
})

test('open checklists contain all subtasks of open tasks, in order', async () => {
  await addNote('n')
  await addTask('list', 'n')
  await addTask('done list', 'n', { state: 'done' })
  await addTask('last', null, { parent_entity_id: 'list' })
  await addTask('second', null, { parent_entity_id: 'list', sort_key: 'b', state: 'done' })
  await addTask('first', null, { parent_entity_id: 'list', sort_key: 'a' })
  await addTask('hidden', null, { parent_entity_id: 'done list' })
  await link('n', 'first', { anchor_text: 'first' })

  expect(await readOnce(db, openChecklistsRead())).toMatchObject([
    { id: 'first', parentTaskId: 'list', inNote: 1 },
    { id: 'second', state: 'done', inNote: 0 },
    { id: 'last' },
  ])
})

test('lists the open tasks of a thing’s notes, each once', async () => {
  for (const id of ['trip', 'second trip', 'other']) await addNote(id)
  await add('entities', { id: 'café', name: 'café', kind: 'place', normalized_name: 'café' })
  await link('trip', 'café')
  await link('second trip', 'café')
  await link('other', 'café', { deleted_at: '2026' })
  await addTask('book a table', 'trip')
  await link('second trip', 'book a table')
  await addTask('pack', 'trip', { state: 'done' })
  await addTask('call', 'other')
  const tasks = await readOnce(db, openTasksWithThingRead(idFrom('café')))
  expect(tasks.map(({ id }) => id)).toEqual(['book a table'])
})
