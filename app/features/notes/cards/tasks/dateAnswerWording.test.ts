import { answerNoteDateQuestion } from '@fendles/client/writes/checklists/noteDateAnswer'
import { setTaskDays } from '@fendles/client/writes/tasks/taskDays'
import { openTestTasks } from '@fendles/client/writes/tasks/testTasks'
import { idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { dateAnswerWording } from './dateAnswerWording'

test.each([
  ['no day', null, 'Date moved to Milk'],
  ['a day of its own', '2026-05-08', 'Date cleared · Milk keeps its own'],
])('says what happened to the date of a note whose task has %s', async (_day, dueOn, words) => {
  const { db, write, note, milk } = await openTestTasks()
  await db.execute(Sql`UPDATE items SET due_at = '2026-05-01T00:00:00.000000Z', due_all_day = 1`)
  if (dueOn) await write(setTaskDays, [{ taskId: milk, day: { dueOn } }], 'UTC')
  const answer = await write(answerNoteDateQuestion, {
    noteId: idFrom(note),
    taskId: milk,
    zone: 'UTC',
  })
  expect(dateAnswerWording({ title: 'Milk' }, answer)).toBe(words)
  await db.close()
})
