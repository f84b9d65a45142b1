import { detectDateSpans } from '@fendles/core/dates/phrases/detectDateSpans'
import { idFrom, type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { planDayChoice } from '@fendles/core/tasks/planDayChoice'
import { titleCommit } from '@fendles/core/tasks/titleCommit'
import { at } from '@fendles/core/values/at'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, linkRow, thingRow } from '../../database/testRows'
import { readOnce } from '../../reads/makeRead'
import { isNoTypedTaskSql } from '../../reads/notes/noteConditions'
import { noteTaskDatesRead, noteTasksRead } from '../../reads/tasks/taskReads'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import { changeNoteText } from '../note-document/changeNoteText'
import { documentOf, readStoredDocument, textsOf } from '../note-document/storedDocument'
import { makeNote } from '../notes/makeNote'
import { runWrite, type Write } from '../runWrite'
import { deleteTask, restoreTask } from '../tasks/deleteTask'
import { addSubtask, makeOwnTask } from '../tasks/subtasks'
import {
  completeTask,
  reopenTask,
  resetChecklistTask,
  undoTaskStateChanges,
} from '../tasks/taskActions'
import { setTaskDays } from '../tasks/taskDays'
import { renameTask } from '../tasks/taskFields'
import { convertToNote } from './convertToNote'
import { undoDayChoice, writeDayChoice } from './dayChoice'
import { removeFoundTasks, restoreFoundTasks } from './foundTasks'
import { makeCheckboxes, undoMakeCheckboxes } from './makeCheckboxes'
import { moveTaskToNote } from './moveTaskToNote'
import { answerNoteDateQuestion, undoNoteDateAnswer } from './noteDateAnswer'
import { makeSelectionTask, makeSelectionTasks, undoSelectionTasks } from './selectionTasks'
import { addTaskLine, addTaskToNote } from './subtaskLines'
import { checklistForNewNote } from './typedLines'
import { addTask, undoAddTask } from './typedTask'

let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(run: Write<Args, Result>, ...args: Args) =>
  runWrite(db, run, args, { userId: TEST_USER })

const note = async (content: string) => (await write(makeNote, { content })).id

/** For example, “Party > Cake 2026-05-01 in (text of the note)”. */
async function tasks(): Promise<string[]> {
  const rows = await db.getAll<{ task: string }>(
    Sql`SELECT ifnull(p.name || ' > ', '') || e.name || ifnull(' ' || e.due_on, '') || ' in ' ||
      ifnull((SELECT group_concat(n.content, ' & ' ORDER BY n.content) FROM item_entities l
        JOIN items n ON n.id = l.item_id AND n.deleted_at IS NULL
        WHERE l.entity_id = e.id AND l.deleted_at IS NULL), '-') AS task
    FROM entities e LEFT JOIN entities p ON p.id = e.parent_entity_id
    WHERE e.deleted_at IS NULL ORDER BY 1`,
  )
  return rows.map(({ task }) => task)
}

async function shownNotes(): Promise<string[]> {
  const rows = await db.getAll<{ content: string }>(
    Sql`SELECT content FROM items WHERE deleted_at IS NULL AND ${isNoTypedTaskSql(Sql`items`)}`,
  )
  return rows.map(({ content }) => content)
}

async function addFoundTask(noteId: string, name: string): Promise<ThingId> {
  const row = await db.get<{ content: string }>(Sql`SELECT content FROM items WHERE id = ?`, [
    noteId,
  ])
  const id = newId()
  const start = row?.content.indexOf(name) ?? 0
  const anchor = anchorize(row?.content ?? '', start, start + name.length)
  await addRows(db, things, [thingRow({ id, name, state: 'open', origin: 'found' })])
  await addRows(db, thingLinks, [
    linkRow(noteId, id, {
      anchor_start: anchor.anchorStart,
      anchor_end: anchor.anchorEnd,
      anchor_hash: anchor.anchorHash,
      anchor_text: anchor.anchorText,
    }),
  ])
  return id
}

test('adding a task also creates a one-line note, and can be undone while the task is unchanged', async () => {
  const task = { name: '- [ ] Call\nAna', zone: 'UTC', recurrence: 'FREQ=WEEKLY;BYDAY=MO' }
  const day = { dueOn: '2026-05-04', dueTime: null, dueZone: null }
  const added = await write(addTask, { ...task, day })
  expect(await tasks()).toEqual(['Call Ana 2026-05-04 in Call Ana'])
  const move = { taskId: added.taskId, day: { dueOn: '2026-05-05' } }
  await write(setTaskDays, [move], 'UTC')
  await expect(write(undoAddTask, added)).rejects.toThrow('has changed')
  await write(setTaskDays, [{ ...move, day }], 'UTC')
  await write(undoAddTask, added)
  expect([
    await tasks(),
    await db.getAll(Sql`SELECT 1 FROM items WHERE deleted_at IS NULL`),
  ]).toEqual([[], []])
  await expect(write(addTask, { name: ' \n ', zone: 'UTC' })).rejects.toThrow('some words')
})

test('deleting a task also deletes the one-line note created with it, but no other note', async () => {
  // A task's own note is hidden while the task exists. Deleting only the task would reveal it.
  const { taskId } = await write(addTask, { name: 'Buy mlik', zone: 'UTC' })
  await write(renameTask, taskId, 'Buy milk')
  await write(addSubtask, { taskId, name: 'Oat milk' })
  const subtask = 'Buy milk > Oat milk in -'
  const deletion = await write(deleteTask, taskId)
  expect([await tasks(), await shownNotes()]).toEqual([[], []])
  // A single operation, so that the server deletes and restores everything together.
  const deletes = Sql`SELECT entity FROM ${MAIN_OPS_SQL} WHERE op = 'delete'`
  expect(await db.getAll(deletes)).toEqual([{ entity: 'item' }])
  expect(await write(restoreTask, deletion)).toBe(2)
  expect([await tasks(), await shownNotes()]).toEqual([[subtask, 'Buy milk in Buy milk'], []])
  await write(moveTaskToNote, { taskId, toNoteId: await note('Shop') })
  expect([await tasks(), await shownNotes()]).toEqual([[subtask, 'Buy milk in Shop'], ['Shop']])

  const monthly = { name: 'Rent', zone: 'UTC', recurrence: 'FREQ=MONTHLY' }
  const rent = await write(addTask, monthly)
  await write(completeTask, rent.taskId)
  expect(await write(deleteTask, rent.taskId)).toMatchObject({ staysInNote: false })
  expect(await shownNotes()).toEqual(['Shop'])

  const cake = await write(addTask, { name: 'Cake', zone: 'UTC' })
  const eggs = await write(addSubtask, { taskId: cake.taskId, name: 'Eggs' })
  await write(makeOwnTask, eggs)
  await write(deleteTask, cake.taskId)
  expect(await shownNotes()).toEqual(['Shop'])

  const noteId = await note('Call Ana')
  const selection = { noteId, body: 'Call Ana', from: 0, to: 8 }
  const call = await write(makeSelectionTask, selection)
  expect(await write(deleteTask, call)).toMatchObject({ staysInNote: true })
  expect(await shownNotes()).toEqual(['Shop', 'Call Ana'])
})

test('renaming a task renames its one-line note too, which stays hidden, but not the note of another task', async () => {
  const rent = await write(addTask, { name: 'Rent', zone: 'UTC', recurrence: 'FREQ=MONTHLY' })
  await write(completeTask, rent.taskId)
  const next = await db.get<{ id: ThingId }>(
    Sql`SELECT id FROM entities WHERE recurring_parent_id = ?`,
    [rent.taskId],
  )
  await write(renameTask, next?.id ?? idFrom(''), 'Rent and power')
  const party = await write(addTask, { name: 'Party', zone: 'UTC' })
  const cake = await write(addSubtask, { taskId: party.taskId, name: 'Cake' })
  await write(makeOwnTask, cake)
  await write(renameTask, cake, 'Lemon cake')
  const texts = await db.getAll(Sql`SELECT content FROM items ORDER BY content`)
  expect(texts).toEqual([{ content: 'Party' }, { content: 'Rent and power' }])
  expect(await shownNotes()).toEqual([])
})

test('creates tasks from a note’s text and moves them to another note', async () => {
  const [trip, home] = [await note('Pack the tent'), await note('Home')]
  const body = 'Pack the tent'
  const select = (from: number, to: number, text = body) =>
    write(makeSelectionTask, { noteId: trip, body: text, from, to })
  await expect(select(0, 4, 'Pack')).rejects.toThrow('Those words changed')
  await expect(select(4, 4)).rejects.toThrow('Select the words')
  const taskId = await select(9, 13)
  expect(await tasks()).toEqual(['tent in Pack the tent'])
  await write(moveTaskToNote, { taskId, toNoteId: home })
  expect(await tasks()).toEqual(['tent in Home'])
  const repeatedMove = write(moveTaskToNote, { taskId, toNoteId: home })
  await expect(repeatedMove).rejects.toThrow('already in that note')
})

test('turns the selected words of each line into a task, unless they already are one', async () => {
  const body = 'Trip\n\n- [ ] Tent\n- **Stove**\n\n> Call Ana'
  const noteId = await note(body)
  await write(checklistForNewNote, noteId)
  const select = (words: string) => {
    const from = body.indexOf(words)
    return write(makeSelectionTasks, { noteId, body, from, to: from + words.length })
  }
  const before = await tasks()
  expect(await select('Tent\n')).toEqual({ created: [], existing: [expect.any(String)] })
  const { created, existing } = await select('ent\n- **Stove**\n\n> Call Ana')
  expect([created.length, existing.length]).toEqual([3, 0])
  expect(await select('Stove')).toMatchObject({ created: [], existing: [created[1]] })
  const added = (await tasks()).filter((task) => !before.includes(task))
  expect(added.map((task) => task.split(' in ')[0])).toEqual(['Call Ana', 'Stove', 'ent'])
  await write(undoSelectionTasks, created)
  expect(await tasks()).toEqual(before)
})

test.each([
  ['a note without a checklist', 'Trip', 'Trip\n\n- [ ] Buy a map'],
  ['a checklist above other text', '1. [x] Tent\n\nBye', '1. [x] Tent\n- [ ] Buy a map\n\nBye'],
  ['a checklist that ends in an empty line', '[ ] Tent\n- [ ] ', '[ ] Tent\n- [ ] Buy a map'],
])('adds a task as a checklist line to %s', async (_where, before, after) => {
  const noteId = await note(before)
  await write(checklistForNewNote, noteId)
  const made = await write(addTaskToNote, { noteId, name: '  Buy   a map ' })
  const listId = made?.listId ?? null
  const list = await db.get<{ name: string }>(Sql`SELECT name FROM entities WHERE id = ?`, [listId])
  expect(await tasks()).toContain(`${list?.name} > Buy a map in ${after}`)
  await expect(write(addTaskToNote, { noteId, name: ' ' })).rejects.toThrow('Type a task')
})

test('a task or subtask that a person adds is due on the day in its words', async () => {
  const noteId = await note('Trip')
  await write(addTaskToNote, { noteId, name: 'Book a hut by tomorrow' })
  const { taskId } = await write(addTask, { name: 'Party', zone: 'UTC' })
  await write(addTaskLine, { taskId, name: 'Order a cake by tomorrow' })
  const dated = (await tasks()).filter((task) => /> .* by tomorrow 2\d+-/.test(task))
  expect(dated).toHaveLength(2)
})

test('adding a subtask to a note’s checklist adds a line to that list', async () => {
  const noteId = await note('Food:\n- [ ] Tea\n\nTrip:\n- [ ] Map')
  await write(checklistForNewNote, noteId)
  const list = await db.get<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE name = 'Food'`)
  if (!list) throw new Error('The note should have a list of food.')
  await write(addTaskLine, { taskId: list.id, name: 'Milk' })
  const after = 'Food:\n- [ ] Tea\n- [ ] Milk\n\nTrip:\n- [ ] Map'
  expect(await tasks()).toContain(`Food > Milk in ${after}`)
})

test('keeps the full text of a long task', async () => {
  const words = `${'Ask the neighbours '.repeat(12)}on 0701234567 before Friday:`
  const noteId = await note('Trip\n\n- [ ] Tent')
  await write(checklistForNewNote, noteId)
  const made = await write(addTaskToNote, { noteId, name: words })
  const text = await db.get<{ content: string }>(Sql`SELECT content FROM items`)
  expect(text?.content).toBe(`Trip\n\n- [ ] Tent\n- [ ] ${words}`)

  const subtask = await write(addSubtask, { taskId: made?.listId ?? idFrom(''), name: words })
  const named = await db.get(Sql`SELECT name FROM entities WHERE id = ?`, [subtask])
  expect(named).toEqual({ name: words })
  expect(titleCommit(words, `${words}!`)).toEqual({ kind: 'rename', name: `${words}!` })
})

test('removes found tasks from a note and restores them, but leaves ticked tasks alone', async () => {
  const [noteId, otherNoteId] = [await note('Call Ana, pay rent, sweep'), await note('Pay rent')]
  await addFoundTask(noteId, 'Call Ana')
  const rent = await addFoundTask(noteId, 'pay rent')
  await addRows(db, thingLinks, [linkRow(otherNoteId, rent)])
  await write(completeTask, await addFoundTask(noteId, 'sweep'))
  const before = await tasks()
  const removed = await write(removeFoundTasks, [noteId])
  expect(await tasks()).toEqual(['pay rent in Pay rent', 'sweep in Call Ana, pay rent, sweep'])
  await write(restoreFoundTasks, removed)
  expect(await tasks()).toEqual(before)
})

test('turns a task with subtasks into a note with a checklist', async () => {
  const { taskId } = await write(addTask, { name: 'Party', zone: 'UTC' })
  await expect(write(convertToNote, taskId)).rejects.toThrow('no subtasks')
  const cake = await write(addSubtask, { taskId, name: 'Cake' })
  await write(addSubtask, { taskId, name: 'Music' })
  await write(completeTask, cake)
  const noteId = await write(convertToNote, taskId)
  const text = '- [x] Cake\n- [ ] Music'
  const lines = [`Party > Cake in ${text}`, `Party > Music in ${text}`, `Party in ${text}`]
  expect(await tasks()).toEqual([...lines, `Party in ${text} & Party`])
  const edited = '- [x] Cake\n- [ ] Loud music'
  await write(changeNoteText, { noteId, content: edited })
  expect((await tasks()).filter((task) => task.includes('>'))).toEqual([
    `Party > Cake in ${edited}`,
    `Party > Loud music in ${edited}`,
  ])
})

test('a task that became a note stays in step with the note’s checklist, and is listed only once', async () => {
  const { taskId } = await write(addTask, { name: 'Party', zone: 'UTC' })
  const cake = await write(addSubtask, { taskId, name: 'Cake' })
  const noteId = await write(convertToNote, taskId)
  const onCard = await readOnce(db, noteTasksRead(noteId))
  expect(onCard).toHaveLength(1)
  const checklistTaskId = at(onCard, 0).id

  const open = () => db.getAll(Sql`SELECT name FROM entities WHERE state IS NOT 'done'`)
  const changes = await write(completeTask, cake)
  expect(await open()).toEqual([])
  await write(undoTaskStateChanges, changes)
  expect(await open()).toHaveLength(3)
  await write(completeTask, taskId)
  await write(resetChecklistTask, checklistTaskId)
  expect(await open()).toHaveLength(3)
  await write(completeTask, taskId)
  expect(await open()).toEqual([])
  await write(reopenTask, checklistTaskId)
  expect(await open()).toEqual([{ name: 'Party' }, { name: 'Party' }])
})

test('moves a note’s date to the task that the person chose, and back', async () => {
  const id = await note('Pay rent, sweep')
  const [rent, sweep] = [await addFoundTask(id, 'Pay rent'), await addFoundTask(id, 'sweep')]
  const date = { due_at: '2026-05-01T00:00:00.000000Z', due_all_day: true }
  await write((ctx) => ctx.bulk(() => ctx.update(notes, id, date)))
  const dates = () => db.getAll(Sql`SELECT due_at FROM items`)
  const answer = await write(answerNoteDateQuestion, { noteId: id, taskId: rent, zone: 'UTC' })
  const [dated, undated] = ['Pay rent 2026-05-01 in', 'Pay rent in'].map(
    (task) => `${task} Pay rent, sweep`,
  )
  expect([await dates(), await tasks()]).toEqual([
    [{ due_at: null }],
    [dated, 'sweep in Pay rent, sweep'],
  ])
  await write(undoNoteDateAnswer, answer, 'UTC')
  expect([await dates(), await tasks()]).toEqual([
    [{ due_at: date.due_at }],
    [undated, 'sweep in Pay rent, sweep'],
  ])
  const origins = await db.getAll(Sql`SELECT DISTINCT origin FROM entities`)
  expect([origins, sweep !== rent]).toEqual([[{ origin: 'found' }], true])
})

test.each([
  ['a checklist line', '- [ ] Call Ana Friday', 'Call Ana Friday 2026-05-08', false],
  [
    'a ticked line with formatting',
    '- [ ] Sweep\n- [x] **Call** Ana by Friday, early',
    'Call Ana by Friday, early 2026-05-08',
    false,
  ],
  ['ordinary text', 'Sweep. Call Ana on Friday', 'Call Ana 2026-05-08', true],
])('a date in %s becomes the day of a task', async (_where, line, task, isNewTask) => {
  const noteId = await note(line)
  await write(checklistForNewNote, noteId)
  const noteContent = `Trip\n\n${line}`
  await write(changeNoteText, { noteId, content: noteContent })
  const before = await tasks()

  const { kind, given } = await chooseDate(noteId, noteContent)
  expect([kind, given?.isNewTask]).toEqual([isNewTask ? 'make' : 'set', isNewTask])
  const after = await tasks()
  expect(after.filter((row) => row.includes(`${task} in`))).toHaveLength(1)
  expect(after).toHaveLength(before.length + Number(isNewTask))
  expect((await chooseDate(noteId, noteContent)).kind).toBe('unchanged')
  if (given) await write(undoDayChoice, given, 'UTC')
  expect(await tasks()).toEqual(before)
})

test('a task moves to the date that was corrected in its line, and stays with the line', async () => {
  const noteId = await note('Dentist Friday')
  await chooseDate(noteId, 'Dentist Friday')
  await write(changeNoteText, { noteId, content: 'Dentist Monday' })
  expect((await chooseDate(noteId, 'Dentist Monday')).kind).toBe('set')
  const words = await db.getAll(Sql`SELECT anchor_text AS words FROM item_entities`)
  expect(words).toEqual([{ words: 'Dentist Monday' }])
})

/** Chooses the first date in the note as the day of a task. */
async function chooseDate(noteId: NoteId, noteContent: string) {
  const [phrase] = detectDateSpans(noteContent, new Date('2026-05-04T12:00:00Z'), 'UTC')
  if (!phrase) throw new Error('The note has no date.')
  const dateTasks = await readOnce(db, noteTaskDatesRead(noteId))
  const noteNow = { content: noteContent, noteTitle: 'Trip', tasks: dateTasks }
  const plan = planDayChoice({ ...noteNow, phrase, zone: 'UTC' })
  const given = await write(writeDayChoice, { noteId, noteContent, plan, zone: 'UTC' })
  return { kind: plan.kind, given }
}

test('turns lines with found tasks into a checklist, and back', async () => {
  const text = 'Saturday\nCall Ana\n* Sweep\nThe end'
  const id = await note(text)
  const taskIds = [await addFoundTask(id, 'Call Ana'), await addFoundTask(id, 'Sweep')]
  const before = await tasks()
  const made = await write(makeCheckboxes, { noteId: id, taskIds })
  const boxed = 'Saturday\n- [ ] Call Ana\n* [ ] Sweep\nThe end'
  expect(await tasks()).toEqual([
    `Saturday > Call Ana in ${boxed}`,
    `Saturday > Sweep in ${boxed}`,
    `Saturday in ${boxed}`,
  ])
  await write(changeNoteText, { noteId: id, content: boxed.replace('The end', 'End') })
  expect(await write(undoMakeCheckboxes, made)).toBe(true)
  const after = text.replace('The end', 'End')
  expect(await tasks()).toEqual(before.map((task) => task.replace(text, after)))
  expect(await write(undoMakeCheckboxes, made)).toBe(false)
})

test.each([
  ['a line that was deleted', '- [ ] Call Ana\n', '', ['Call Ana', null]],
  ['a line with new words', 'Call Ana', 'Call Ana Bell', ['Call Ana Bell', 'Call Ana Bell']],
])('removing checkboxes keeps the task of %s', async (_which, from, to, [name, anchorText]) => {
  const id = await note('Saturday\nCall Ana\nSweep\nThe end')
  const taskIds = [await addFoundTask(id, 'Call Ana'), await addFoundTask(id, 'Sweep')]
  const made = await write(makeCheckboxes, { noteId: id, taskIds })
  const boxed = 'Saturday\n- [ ] Call Ana\n- [ ] Sweep\nThe end'
  const content = boxed.replace(from, to)
  await write(changeNoteText, { noteId: id, content })
  expect(await write(undoMakeCheckboxes, made)).toBe(true)

  const [task] = await db.getAll<{ name: string; start: number; end: number }>(
    Sql`SELECT e.name, l.anchor_start AS start, l.anchor_end AS end
    FROM entities e JOIN item_entities l ON l.entity_id = e.id AND l.deleted_at IS NULL
    WHERE e.id = ? AND e.deleted_at IS NULL AND e.parent_entity_id IS NULL`,
    [taskIds[0] ?? null],
  )
  expect(task?.name).toBe(name)
  const words = content.replaceAll('- [ ] ', '').slice(task?.start, task?.end)
  if (anchorText !== null) expect(words).toBe(anchorText)
  expect(await tasks()).toHaveLength(2)
})

test.each(['- [ ] Milk', '☐ Milk'])('ticking a task ticks its line “%s”', async (line) => {
  const id = await note(`Shop\n${line}\n${line.replace('Milk', 'Tea')}`)
  await write(checklistForNewNote, id)
  const body = async () => {
    const { confirmed, updates } = await readStoredDocument(db, id)
    return textsOf(documentOf([...confirmed, ...updates.map(({ bytes }) => bytes)])).body
  }
  const open = await body()
  const before = await tasks()
  const milk = await db.get<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE name = 'Milk'`)
  const changes = await write(completeTask, milk?.id ?? idFrom(''))
  const ticked = open.replace('[ ]', '[x]').replace('☐', '☑')
  expect(await body()).toBe(ticked)

  // The line is still recognized after its text changes.
  await write(changeNoteText, { noteId: id, content: ticked.replace('Milk', 'Bread') })
  await write(changeNoteText, { noteId: id, content: ticked })
  await write(undoTaskStateChanges, changes)
  expect(await body()).toBe(open)
  expect(await tasks()).toEqual(before)
})
