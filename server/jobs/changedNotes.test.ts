import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { noteOp, openTestAccount } from '../operations/testAccount'
import { startTestServer } from '../testServer'
import { createChangedNotes } from './changedNotes'

test('processes all existing notes once, and then only new ones', async () => {
  const server = await startTestServer()
  const anna = await openTestAccount(server)
  const [old, later] = [newId(), newId()]
  await anna.push(noteOp(old, { content: 'Old', source: 'text' }))
  const watched = [{ table: Sql`items`, columns: Sql`content`, noteColumn: Sql`id` }]
  const changed = createChangedNotes(server.context.db, Sql`changes_for_test`, watched)
  const processed: string[] = []
  const processAll = () =>
    changed.processEach(anna.userId, Number.POSITIVE_INFINITY, (id) => processed.push(id))
  processAll()
  await anna.push(noteOp(later, { content: 'Later', source: 'text' }))
  processAll()
  expect(processed).toEqual([old, later])
  await server.stop()
})

test('processes at least one note even if there is no time left', async () => {
  const server = await startTestServer()
  const anna = await openTestAccount(server)
  const ids = [newId(), newId()]
  for (const id of ids) await anna.push(noteOp(id, { content: 'Note', source: 'text' }))
  const changed = createChangedNotes(server.context.db, Sql`changes_for_test`, [])
  const processed: string[] = []
  changed.takeTurns(0, (account) => changed.processEach(account, 0, (id) => processed.push(id)))
  expect(processed).toHaveLength(1)
  const together = {
    isTooMuch: () => false,
    work: (noteIds: string[]) => processed.push(...noteIds),
  }
  changed.takeTurns(0, (account) => changed.processBatches(account, 0, together))
  expect(processed.toSorted()).toEqual(ids.toSorted())
  await server.stop()
})
