import { Sql } from '@fendles/core/schema/sql'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { readTaskRefusal } from './refusedTaskAction'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

const refuse = (opId: string, entity: string, payload: string) =>
  db.execute(
    Sql`INSERT INTO refused_writes (op_id, entity, payload, message) VALUES (?, ?, ?, ?)`,
    [opId, entity, payload, 'No.'],
  )

test('returns a refused task action with its changes and the reason', async () => {
  const operation = {
    entity: 'entity',
    entityId: '0198c0de-0000-7000-8000-000000000002',
    op: 'upsert',
    opId: '0198c0de-0000-7000-8000-000000000003',
    clientUpdatedAt: '2026-03-01T10:00:00Z',
    payload: { state: 'done' },
  }
  await refuse('tick', 'task_action', JSON.stringify({ operations: [operation] }))
  await refuse('note', 'item', '{}')
  await refuse('odd', 'task_action', '{"operations":5}')
  expect(await readTaskRefusal(db, 'tick')).toMatchObject({
    payload: { operations: [{ payload: { state: 'done' } }] },
    message: 'No.',
  })
  expect(await readTaskRefusal(db, 'note')).toBeNull()
  await expect(readTaskRefusal(db, 'odd')).rejects.toThrow('operations')
})
