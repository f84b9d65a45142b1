import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { deleteTask } from './deleteTask'
import { reorderTasks } from './reorderTasks'
import { completeTask, reopenTask } from './taskActions'
import { setTaskDays, setTaskRepeat, undoTaskDays } from './taskDays'
import { renameTask, setTaskRemind, setTaskSuggestAfter } from './taskFields'
import { openTestTasks, type TestTasks } from './testTasks'

const ZONE = 'America/New_York'
const DAY = { dueOn: '2026-04-01', dueTime: '09:00' }
const WEEKLY = 'FREQ=WEEKLY;INTERVAL=1'

let library: TestTasks

beforeEach(async () => {
  library = await openTestTasks()
})
afterEach(() => library.db.close())

test('removing a task’s day also removes its repeat, and undo restores both', async () => {
  const { write, list, milk, task, queued } = library
  await write(setTaskDays, [{ taskId: list, day: DAY, recurrence: 'freq=weekly' }], ZONE)
  const [move] = await queued()
  expect(move?.payload).toEqual({
    expectedFields: { dueOn: null, dueTime: null, dueZone: null, recurrence: null },
    ...DAY,
    dueZone: null,
    dueAt: '2026-04-01T13:00:00.000Z',
    dueAllDay: false,
    scheduledFor: null,
    recurrence: WEEKLY,
    origin: 'person',
  })
  expect(await write(setTaskDays, [{ taskId: list, day: DAY }], ZONE)).toEqual([])

  const noDay = [list, milk].map((taskId) => ({ taskId, day: null }))
  const changes = await write(setTaskDays, noDay, ZONE)
  expect(changes).toMatchObject([{ taskId: list, before: { recurrence: WEEKLY } }])
  expect(await task(list)).toMatchObject({ due_on: null, recurrence: null })
  await write(undoTaskDays, changes, ZONE)
  expect(await task(list)).toMatchObject({ due_time: '09:00', recurrence: WEEKLY })
  await expect(write(undoTaskDays, changes, ZONE)).rejects.toThrow('Its date was left alone')
})

test('undo moves all tasks back except one that has changed since', async () => {
  const { write, list, milk, bread, task } = library
  const edits = [list, milk, bread].map((taskId) => ({ taskId, day: { dueOn: '2026-03-01' } }))
  const changes = await write(setTaskDays, edits, ZONE)
  await write(setTaskDays, [{ taskId: milk, day: { dueOn: '2026-03-07' } }], ZONE)
  expect(await write(undoTaskDays, changes, ZONE)).toBe(1)
  const days = await Promise.all([list, milk, bread].map(async (id) => (await task(id))?.due_on))
  expect(days).toEqual([null, '2026-03-07', null])
})

// Today is Sunday, 1 March 2026. A late task that is moved to today still repeats on its old days.
test.each([
  ['a late task with a monthly repeat', '2026-02-27', 'FREQ=MONTHLY;INTERVAL=1', '2026-03-27'],
  ['a late task with a weekly repeat', '2026-02-27', 'FREQ=WEEKLY;INTERVAL=1', '2026-03-06'],
  ['a future task with a weekly repeat', '2026-03-06', 'FREQ=WEEKLY;INTERVAL=1', '2026-03-08'],
  ['a late task with a two-week repeat', '2026-02-16', 'FREQ=WEEKLY;INTERVAL=2', '2026-03-02'],
  ['a late task with a three-month repeat', '2026-02-27', 'FREQ=MONTHLY;INTERVAL=3', '2026-05-27'],
  ['a late task with a ten-day repeat', '2026-02-24', 'FREQ=DAILY;INTERVAL=10', '2026-03-06'],
])(
  'after %s was moved to today and completed, the next one has the right due date',
  async (_what, dueOn, recurrence, next) => {
    const { db, write, list } = library
    await write(setTaskDays, [{ taskId: list, day: { dueOn }, recurrence }], ZONE)
    const moved = await write(setTaskDays, [{ taskId: list, day: { dueOn: '2026-03-01' } }], ZONE)
    await write(completeTask, list)
    const sql = Sql`SELECT due_on FROM entities WHERE recurring_parent_id = ?`
    expect(await db.get(sql, [list])).toEqual({ due_on: next })

    await write(reopenTask, list)
    await write(undoTaskDays, moved, ZONE)
    expect(await library.task(list)).toMatchObject({ due_on: dueOn, recurrence })
  },
)

test('undoing a move to a past day leaves the repeat as it was', async () => {
  const { write, list, task } = library
  const tuesday = { taskId: list, day: { dueOn: '2026-03-03' }, recurrence: WEEKLY }
  await write(setTaskDays, [tuesday], ZONE)
  const moved = await write(setTaskDays, [{ taskId: list, day: { dueOn: '2026-02-28' } }], ZONE)
  await write(undoTaskDays, moved, ZONE)
  expect(await task(list)).toMatchObject({ due_on: '2026-03-03', recurrence: WEEKLY })
})

test.each([
  ['a day that doesn’t exist', { day: { dueOn: '2026-02-30' } }, '"2026-02-30" is not a day'],
  ['a repeat without a day', { day: null, recurrence: WEEKLY }, 'A repeat needs a day.'],
  [
    'an unsupported repeat',
    { day: DAY, recurrence: 'FREQ=YEARLY' },
    'not a repeat the app can follow',
  ],
])('if one task gets %s, no task is moved', async (_case, edit, message) => {
  const { write, list, milk, task } = library
  const edits = [
    { taskId: list, day: DAY },
    { taskId: milk, ...edit },
  ]
  await expect(write(setTaskDays, edits, ZONE)).rejects.toThrow(message)
  expect(await task(list)).toMatchObject({ due_on: null })
})

test('a task without a due date gets the first date of its new repeat', async () => {
  const { db, write, list, milk, task } = library
  // 1 March 2026 is a Sunday.
  const mondays = { taskId: list, rule: 'FREQ=WEEKLY;BYDAY=MO', zone: ZONE }
  const changes = await write(setTaskRepeat, mondays)
  expect(await task(list)).toMatchObject({ due_on: '2026-03-02', due_time: null })
  await write(undoTaskDays, changes, ZONE)
  expect(await task(list)).toMatchObject({ due_on: null, recurrence: null })

  await write(setTaskRepeat, mondays)
  const ended = await write(setTaskRepeat, { ...mondays, rule: null })
  expect(await task(list)).toMatchObject({ due_on: '2026-03-02', recurrence: null })
  // Another device has moved the task since.
  await db.execute(Sql`UPDATE entities SET due_on = '2026-03-05' WHERE id = ?`, [list])
  await expect(write(undoTaskDays, ended, ZONE)).rejects.toThrow('Its date was left alone')
  await expect(write(setTaskRepeat, { ...mondays, taskId: milk })).rejects.toThrow('with its task')
})

test('a done task has one next task, which follows its repeat until somebody changes or deletes it', async () => {
  const { db, write, list } = library
  const next = () =>
    db.getAll<{ id: ThingId; due_on: string }>(
      Sql`SELECT id, due_on FROM entities WHERE recurring_parent_id = ? AND deleted_at IS NULL`,
      [list],
    )
  const nextDays = async () => (await next()).map(({ due_on }) => due_on)
  const repeat = (rule: string | null) => write(setTaskRepeat, { taskId: list, rule, zone: ZONE })
  const move = (taskId: ThingId, dueOn: string) =>
    write(setTaskDays, [{ taskId, day: { dueOn } }], ZONE)

  await move(list, '2026-03-03')
  await write(completeTask, list)
  const changes = await repeat('FREQ=WEEKLY')
  expect(await nextDays()).toEqual(['2026-03-10'])
  await write(undoTaskDays, changes, ZONE)
  expect(await nextDays()).toEqual([])
  await repeat('FREQ=WEEKLY')
  await repeat('FREQ=DAILY')
  expect(await nextDays()).toEqual(['2026-03-04'])

  await move(list, '2026-03-05')
  await write(reopenTask, list)
  expect(await nextDays()).toEqual([])
  // Its next tasks come without this subtask from now on.
  await write(deleteTask, library.milk)
  await write(completeTask, list)
  await write(reopenTask, list)
  expect(await nextDays()).toEqual([])
  await write(completeTask, list)
  expect(await nextDays()).toEqual(['2026-03-06'])
  for (const { id } of await next()) await move(id, '2026-03-08')
  await repeat('FREQ=WEEKLY')
  await write(reopenTask, list)
  await write(completeTask, list)
  expect(await nextDays()).toEqual(['2026-03-08'])

  for (const { id } of await next()) await write(deleteTask, id)
  await repeat('FREQ=DAILY')
  expect(await nextDays()).toEqual([])
})

test('renaming an automatically found task or changing its reminder makes it the person’s own', async () => {
  const { write, list, milk, task, queued } = library
  await write(renameTask, list, ' Shopping ')
  expect(await queued()).toEqual([])
  await write(renameTask, list, 'Market')
  expect(await write(setTaskSuggestAfter, list, '2026-04-01T10:00:00+02:00')).toBeNull()
  await write(setTaskRemind, milk, 'off')
  expect(await task(list)).toMatchObject({
    name: 'Market',
    name_status: 'corrected',
    suggest_after: '2026-04-01T08:00:00.000000Z',
    origin: 'person',
  })
  expect(await task(milk)).toMatchObject({ remind: 'off', origin: 'person' })
  const fields = (await queued()).map(({ payload }) => payload)
  expect(fields).toMatchObject([{ name: 'Market', origin: 'person' }, {}, { remind: 'off' }])
  await expect(write(renameTask, list, ' ')).rejects.toThrow('A name cannot be blank.')
  await expect(write(setTaskSuggestAfter, list, 'soon')).rejects.toThrow('That is not a time.')
})

test('postponing a found task doesn’t make it the person’s own', async () => {
  const { write, db, list, task } = library
  await db.execute(Sql`UPDATE entities SET origin = 'found' WHERE id = ?`, [list])
  await write(setTaskSuggestAfter, list, '2026-04-01T10:00:00Z')
  expect(await task(list)).toMatchObject({ origin: 'found' })
})

test('a manual order wins over earlier changes from a device with a fast clock', async () => {
  const { write, db, list, milk, bread, task, queued } = library
  const day = { parentTaskId: null, listSortKey: null, dueOn: null, dueTime: null, dueZone: null }
  const shown = [
    { ...day, id: list },
    { ...day, id: milk, parentTaskId: list },
    { ...day, id: bread, parentTaskId: list },
  ]
  const late = '2030-01-01T00:00:00.000000Z'
  await db.execute(Sql`UPDATE entities SET updated_at = ? WHERE id = ?`, [late, milk])
  const move = { shown, movedId: bread, toIndex: 0 }
  await write(reorderTasks, move)
  expect(await task(milk)).toMatchObject({
    list_sort_key: 'manual:0000000002',
    updated_at: '2030-01-01T00:00:00.001000Z',
  })
  expect(await queued()).toHaveLength(3)

  const ordered = [shown[2], shown[0], shown[1]].flatMap((row, index) =>
    row ? { ...row, listSortKey: `manual:000000000${index}` } : [],
  )
  const back = { ...move, shown: ordered, toIndex: 1 }
  await write(reorderTasks, back)
  expect(await queued()).toHaveLength(5)
  await expect(write(reorderTasks, back)).rejects.toThrow('These task rows changed.')
  // Unlike reordering, renaming uses the current time.
  await write(renameTask, milk, 'Oat milk')
  const { updated_at: renamedAt } = (await task(milk)) ?? {}
  expect(renamedAt).toMatch(/^2026-03-01/)
})

test('tasks hidden by a filter keep their positions', async () => {
  const { write, db, list, milk, bread } = library
  const day = { listSortKey: null, dueOn: null, dueTime: null, dueZone: null }
  const hidden = { ...day, id: list, parentTaskId: null }
  const [first, last] = [milk, bread].map((id) => ({ ...day, id, parentTaskId: list }))
  if (!first || !last) throw new Error('There should be two lines.')
  const move = { shown: [first, last], movedId: bread, toIndex: 0, whole: [first, hidden, last] }
  await write(reorderTasks, move)
  const ordered = await db.getAll(
    Sql`SELECT id FROM entities WHERE list_sort_key IS NOT NULL ORDER BY list_sort_key`,
  )
  expect(ordered.map(({ id }) => id)).toEqual([bread, list, milk])
})
