import { idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { MAIN_OPS_SQL, MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { createUploader } from '../../upload/createUploader'
import { changeNoteText } from '../note-document/changeNoteText'
import { deleteNotes } from '../notes/deleteNotes'
import { makeNote } from '../notes/makeNote'
import { runWrite, type Write } from '../runWrite'
import { addSubtask, makeOwnTask } from '../tasks/subtasks'
import { completeTask } from '../tasks/taskActions'
import { setTaskDays } from '../tasks/taskDays'
import { renameTask } from '../tasks/taskFields'
import { releaseHeldOps, settleEditHold, textBeforeItsTasks } from './editHolds'
import { makeSelectionTask } from './selectionTasks'
import { checklistForNewNote } from './typedLines'
import { addTask } from './typedTask'

let db: TestLibrary
let requests: string[][]

beforeEach(async () => {
  db = await openTestLibrary()
  requests = []
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(run: Write<Args, Result>, ...args: Args) =>
  runWrite(db, run, args, { userId: TEST_USER })

async function upload(): Promise<string[][]> {
  requests = []
  const uploader = createUploader({
    db,
    holdRules: [textBeforeItsTasks],
    settleSteps: [settleEditHold],
    api: {
      async push(ops: OutboxOp[]) {
        requests.push(ops.map(({ entity, op }) => (op === 'delete' ? `${entity} gone` : entity)))
        return ops.map(({ opId }) => ({ opId, result: 'applied' as const }))
      },
    },
  })
  await uploader.uploadMain().catch(() => {})
  return requests
}

test('sends a new note before its links to tasks', async () => {
  await write(async (ctx) => {
    const { id } = await makeNote(ctx, { content: '[ ] milk' })
    await checklistForNewNote(ctx, id)
  })
  const rest = ['item_entity', 'entity', 'item_entity']
  expect(await upload()).toEqual([['item', 'entity'], rest])
})

test.each([
  ['the server has the text', () => db.execute(Sql`DELETE FROM note_text_updates`)],
  [
    'the server has refused the text for good',
    (id: NoteId) => db.writeTransaction((tx) => releaseHeldOps(tx, id)),
  ],
])('tasks from typed lines, and later changes to them, wait until %s', async (_when, end) => {
  const { id } = await write(makeNote, { content: 'Shop' })
  await upload()
  await write(changeNoteText, { noteId: id, content: 'Shop\n[ ] milk' })
  const milk = await db.get<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE name = 'milk'`)
  const taskId = milk?.id ?? idFrom<ThingId>('')
  await write(setTaskDays, [{ taskId, day: { dueOn: '2026-05-01' } }], 'UTC')
  await write(completeTask, taskId)
  const body = 'Shop\n[x] milk'
  // A task made from selected words doesn't wait.
  await write(makeSelectionTask, { noteId: id, body, from: 0, to: 4 })
  expect(await upload()).toEqual([['entity', 'item_entity']])
  await end(id)
  const typed = ['entity', 'item_entity', 'entity', 'item_entity']
  expect(await upload()).toEqual([[...typed, 'entity', 'task_action']])
  expect(await db.getAll(Sql`SELECT 1 FROM ${MAIN_QUEUE_SQL}`)).toEqual([])
  expect(await db.getAll(Sql`SELECT 1 FROM client_state WHERE name LIKE 'note-edit-%'`)).toEqual([])
})

test('a line leaves its list, but no other list, only after an earlier tick of another line was sent', async () => {
  const { id } = await write(makeNote, { content: 'Shop\n[ ] milk\n[ ] tea' })
  await write(checklistForNewNote, id)
  const trip = await write(addTask, { name: 'Trip', zone: 'UTC' })
  const map = await write(addSubtask, { taskId: trip.taskId, name: 'Map' })
  await upload()
  const idOf = async (name: string) => {
    const task = await db.get<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE name = ?`, [name])
    return task?.id ?? idFrom<ThingId>('')
  }
  await write(completeTask, await idOf('milk'))
  await write(makeOwnTask, await idOf('tea'))
  expect(await upload()).toEqual([])
  // If this waited, a later deletion of the note "Trip" would overtake it, and delete the map too.
  await write(makeOwnTask, map)
  expect(await upload()).toEqual([['entity', 'item_entity']])
  await db.execute(Sql`DELETE FROM note_text_updates`)
  expect(await upload()).toEqual([['task_action', 'entity']])
})

test('changes to the next list of a repeating one are sent only after the tick that created it', async () => {
  const { id } = await write(makeNote, { content: 'Clean\n[ ] windows' })
  await write(checklistForNewNote, id)
  const idOf = async (name: string, condition: Sql) => {
    const sql = Sql`SELECT id FROM entities WHERE name = ? AND recurring_parent_id ${condition}`
    return (await db.get<{ id: ThingId }>(sql, [name]))?.id ?? idFrom<ThingId>('')
  }
  const taskId = await idOf('Clean', Sql`IS NULL`)
  const day = { dueOn: '2026-05-01' }
  await write(setTaskDays, [{ taskId, day, recurrence: 'FREQ=WEEKLY' }], 'UTC')
  await upload()
  await write(completeTask, taskId)
  await write(renameTask, await idOf('windows', Sql`IS NOT NULL`), 'all windows')
  expect(await upload()).toEqual([])
  await db.execute(Sql`DELETE FROM note_text_updates`)
  expect(await upload()).toEqual([['task_action', 'entity']])
})

test('the tasks of a deleted note don’t wait for its text', async () => {
  const { id } = await write(makeNote, { content: 'Shop' })
  await upload()
  await write(changeNoteText, { noteId: id, content: 'Shop\n[ ] milk' })
  await write(deleteNotes, [id])
  await upload()
  expect(await db.getAll(Sql`SELECT 1 FROM ${MAIN_QUEUE_SQL}`)).toEqual([])
})

test('while a checklist line is being typed, only the final name of its task is sent', async () => {
  const { id } = await write(makeNote, { content: '[ ] m' })
  await write(checklistForNewNote, id)
  await upload()
  for (const words of ['mi', 'mil', 'milk']) {
    await write(changeNoteText, { noteId: id, content: `[ ] ${words}` })
  }
  const queued = Sql`SELECT payload FROM ${MAIN_OPS_SQL} WHERE entity = 'entity' ORDER BY entry`
  const renames = async () =>
    (await db.getAll<{ payload: string }>(queued)).map(({ payload }) => JSON.parse(payload))
  const typed = { name: 'milk', replacesName: 'm' }
  expect(await renames()).toEqual([typed])

  // A name from the task's page stays in the queue, because later typing is merged into it.
  const task = await db.get<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE name = 'milk'`)
  await write(renameTask, task?.id ?? idFrom(''), 'oat milk')
  await write(changeNoteText, { noteId: id, content: '[ ] oat milk, fresh' })
  const last = { name: 'oat milk, fresh', replacesName: 'oat milk' }
  expect(await renames()).toEqual([typed, { name: 'oat milk' }, last])
})
