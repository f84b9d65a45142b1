import { copyFile, mkdir, mkdtemp, rm, stat, truncate } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { databaseFileName } from '../schema/libraryFile'
import { MAIN_QUEUE } from '../schema/uploadQueue'
import { runWrite, type WriteContext } from '../writes/runWrite'
import { openTestLibrary, TEST_USER } from './testLibrary'
import { noteRow } from './testRows'

const FILE = databaseFileName(TEST_USER)
const NOTES = 5

async function saveNotes(ctx: WriteContext): Promise<void> {
  for (let n = 0; n < NOTES; n++) {
    const id = ctx.newId()
    await ctx.insert(notes, noteRow({ id, content: 'soup '.repeat(5000) }))
    await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload: {} })
  }
}

test('an interrupted write is saved completely or not at all', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
  const db = await openTestLibrary({ folder })
  const log = join(folder, `${FILE}-wal`)
  const before = (await stat(log)).size
  await runWrite(db, saveNotes, [])
  const writtenBytes = (await stat(log)).size - before
  expect(writtenBytes).toBeGreaterThan(NOTES * 25_000)

  for (const share of [0, 0.1, 0.5, 0.99, 1]) {
    const copy = join(folder, `copy-${share}`)
    await mkdir(copy)
    await copyFile(join(folder, FILE), join(copy, FILE))
    await copyFile(log, join(copy, `${FILE}-wal`))
    await truncate(join(copy, `${FILE}-wal`), before + Math.round(writtenBytes * share))

    const recovered = new DatabaseSync(join(copy, FILE))
    const noteCount = recovered.prepare('SELECT count(*) AS n FROM items').get()?.n
    const queueLength = recovered.prepare(`SELECT count(*) AS n FROM ${MAIN_QUEUE}`).get()?.n
    const { integrity_check } = recovered.prepare('PRAGMA integrity_check').get() ?? {}
    recovered.close()
    // Each note adds two entries to the queue: its row and its operation.
    const expected = share === 1 ? [NOTES, 2 * NOTES] : [0, 0]
    expect([noteCount, queueLength, integrity_check], `${share}`).toEqual([...expected, 'ok'])
  }
  const reopened = await openTestLibrary({ folder: join(folder, 'copy-0.5') })
  expect(await reopened.getAll(Sql`SELECT id FROM items`)).toEqual([])
  await reopened.close()
  await db.close()
  await rm(folder, { recursive: true })
})
