import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import { runWrite, type Write } from '@fendles/client/writes/runWrite'
import { renameTask } from '@fendles/client/writes/tasks/taskFields'
import { readUnfinishedEdits } from '@fendles/client/writes/unfinishedEdits'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { showMessage } from '../frame/appMessage'
import { finishEdits } from './finishEdits'
import { inStep } from './sampleStatus'

vi.mock('../frame/appMessage', () => ({ showMessage: vi.fn() }))
vi.mock('../frame/appLog', () => ({ appLog: { warn: console.warn, error() {} } }))

test('doesn’t replace a newer name from another device with a half-typed one', async () => {
  const db = await openTestLibrary()
  const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
    runWrite(db, change, args, { userId: TEST_USER })
  const { taskId } = await write(addTask, { name: 'Pack', zone: 'UTC' })
  const edit = { kind: 'task name', id: taskId, text: 'Pack the b', over: 'Pack' } as const
  const sql = Sql`INSERT INTO client_state (name, value) VALUES ('unfinished-edit:task name:' || ?, ?)`
  await db.execute(sql, [taskId, JSON.stringify(edit)])

  let lastSyncedAt = 1
  const client = {
    db,
    write,
    status: { getSnapshot: () => ({ ...inStep, lastSyncedAt }), subscribe: () => () => {} },
    send: async () => {},
    async reconnect() {
      await write(renameTask, taskId, 'Pack for the sea')
      lastSyncedAt = 2
    },
    flush: async () => inStep.unsent,
  }
  finishEdits(client as unknown as LibraryClient)
  await expect.poll(() => readUnfinishedEdits(db)).toEqual([])
  expect(await db.getAll(Sql`SELECT name FROM entities`)).toEqual([{ name: 'Pack for the sea' }])
  expect(vi.mocked(showMessage).mock.calls).toEqual([
    [{ kind: 'failure', text: expect.stringContaining('“Pack the b”') }],
  ])
  await db.close()
})
