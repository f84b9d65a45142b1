import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { noteOp, openTestAccount } from '../operations/testAccount'
import { CannotStartError } from '../startServer'
import { startTestServer } from '../testServer'
import type { Database } from './database'

/** Databases of earlier versions, made by `scripts/storeDatabase.ts`. */
const FOLDER = join(import.meta.dirname, 'earlier')

const ADVICE =
  'Databases of earlier versions have other columns than new ones: add a step to STEPS in server/storage/upgradeTables.ts.'

test.each(readdirSync(FOLDER))(
  'opens a database of an earlier version and writes to it: %s',
  async (file) => {
    const server = await startTestServer()
    const columnsOfNew = listColumns(server.context.db)
    await server.restart(() =>
      writeFileSync(join(server.folder, 'server.db'), gunzipSync(readFileSync(join(FOLDER, file)))),
    )
    expect(listColumns(server.context.db), ADVICE).toEqual(columnsOfNew)

    const anna = await openTestAccount(server, 'anna')
    const [note] = anna.rows.where(notes, Sql`content = 'Water the tomatoes'`)
    const id = await anna.note('Plant beans')
    const changed = noteOp(note?.id ?? '', { title: 'Today' })
    expect(await anna.outcomes(changed)).toEqual(['applied'])
    expect(anna.rows.findAll(notes, [note?.id ?? '', id])).toMatchObject([
      { title: 'Today', content: 'Water the tomatoes' },
      { content: 'Plant beans' },
    ])
    await server.stop()
  },
)

function listColumns(db: Database): string[] {
  const columns = db.prepare(Sql`SELECT t.name AS "table", c.name, c.type, c."notnull" AS isRequired
    FROM pragma_table_list AS t JOIN pragma_table_info(t.name) AS c WHERE t.schema = 'main'`)
  return columns
    .all()
    .map(
      ({ table, name, type, isRequired }) =>
        `${table}.${name} ${type}${isRequired ? ' NOT NULL' : ''}`,
    )
    .sort()
}

test('still files daily notes with the diary that an earlier version indexed', async () => {
  const server = await startTestServer()
  const before = await openTestAccount(server, 'anna')
  await before.allowAi()
  const diary = await before.fendle('Diary')
  for (const title of ['2026-03-01', '2026-03-02', '2026-03-03']) {
    const id = newId()
    await before.push(noteOp(id, { title, content: 'Yoga with Lisa', source: 'text' }), {
      entity: 'item_category',
      entityId: id,
      payload: { categoryId: diary },
    })
  }
  const { db } = server.context
  const waiting = db.prepare(Sql`SELECT count(*) AS count FROM filing_word_changes`)
  await expect.poll(() => waiting.get()?.count).toBe(0)
  db.exec(Sql`DELETE FROM filing_words WHERE stem LIKE '/%'; PRAGMA user_version = 12`)
  await server.restart()

  const anna = await openTestAccount(server, 'anna')
  const id = newId()
  await anna.push(noteOp(id, { title: '2026-03-04', content: 'Painted the fence', source: 'text' }))
  await expect.poll(() => anna.fendlesOf(id)).toEqual([diary])
  await server.stop()
})

test('refuses the database of a newer version without changing it', async () => {
  const server = await startTestServer()
  server.context.db.exec(Sql`PRAGMA user_version = 1000`)
  const refused = server.restart()
  await expect(refused).rejects.toThrow(CannotStartError)
  await expect(refused).rejects.toThrow('A newer version of the server has used the data')
  rmSync(server.folder, { recursive: true })
})
