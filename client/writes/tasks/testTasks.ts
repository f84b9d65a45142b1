import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { openTestLibrary, TEST_USER } from '../../database/testLibrary'
import { addRows, linkRow, noteRow, thingRow } from '../../database/testRows'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import { runWrite, type Write } from '../runWrite'

export const TEXT = 'Shopping\n- [ ] Milk\n- [ ] Bread'

export type TestTasks = Awaited<ReturnType<typeof openTestTasks>>

/** A library with one note, in which the app has found the task "Shopping" and its checklist. */
export async function openTestTasks() {
  const db = await openTestLibrary()
  const [note, list, milk, bread] = [newId(), newId(), newId(), newId()]
  let minute = 0

  async function addTask(name: string, row: Partial<NewRow<typeof things>> & { id: string }) {
    await addRows(db, things, [thingRow({ name, state: 'open', origin: 'found', ...row })])
    const anchor = anchorize(TEXT, TEXT.indexOf(name), TEXT.indexOf(name) + name.length)
    const linkAnchor = {
      anchor_start: anchor.anchorStart,
      anchor_end: anchor.anchorEnd,
      anchor_hash: anchor.anchorHash,
      anchor_text: anchor.anchorText,
    }
    await addRows(db, thingLinks, [linkRow(note, row.id, linkAnchor)])
  }

  await addRows(db, notes, [noteRow({ id: note, content: TEXT })])
  await addTask('Shopping', { id: list })
  await addTask('Milk', { id: milk, parent_entity_id: list, sort_key: 'a' })
  await addTask('Bread', { id: bread, parent_entity_id: list, sort_key: 'b' })

  return {
    db,
    note,
    list,
    milk,
    bread,

    /** Each write happens a minute after the previous one. */
    write: <Args extends unknown[], Result>(write: Write<Args, Result>, ...args: Args) =>
      runWrite(db, write, args, {
        userId: TEST_USER,
        now: () => new Date(Date.UTC(2026, 2, 1, 12, minute++)).toISOString().replace('Z', '000Z'),
      }),

    task: (id: string) => db.get(Sql`SELECT * FROM entities WHERE id = ?`, [id]),

    async states(): Promise<string[]> {
      const rows = await db.getAll<{ task: string }>(
        Sql`SELECT name || ' ' || state AS task FROM entities WHERE deleted_at IS NULL
        ORDER BY sort_key, created_at, name`,
      )
      return rows.map(({ task }) => task)
    },

    async text(): Promise<string | undefined> {
      return (await db.get<{ content: string }>(Sql`SELECT content FROM items`))?.content
    },

    async queued() {
      const ops = await db.getAll<{ entity: string; op: string; id: string; payload: string }>(
        Sql`SELECT entity, op, entity_id AS id, payload FROM ${MAIN_OPS_SQL} ORDER BY entry`,
      )
      return ops.map((op) => ({ ...op, payload: JSON.parse(op.payload) }))
    },
  }
}
