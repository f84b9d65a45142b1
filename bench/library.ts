import { cp, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction, SqlParams } from '../client/database/port'
import { prepareDatabase } from '../client/database/prepareDatabase'
import { openLibraryFile } from '../client/database/testLibrary'
import { noteRow } from '../client/database/testRows'
import { runWrite, runWriteIn, type WriteContext } from '../client/writes/runWrite'
import { type NoteId, newId } from '../core/ids/recordId'
import { notes } from '../core/schema/notes'
import { generatedLibrary, LIBRARY_FILE } from './generateLibrary'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'

const full = await generatedLibrary('full')
const tenth = await generatedLibrary('tenth')

const opening = await mediansInTurn(15, [() => openAndClose(full), () => openAndClose(tenth)])
reportRatio('opening a full library, against a tenth of it', opening)

const copy = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
await cp(full, copy, { recursive: true })
const db = openLibraryFile(copy, LIBRARY_FILE)
const statements = await db.writeTransaction(statementsOfSaving)
const saving = await mediansInTurn(1000, [
  () => runWrite(db, saveNote, [newId()]),
  () =>
    db.writeTransaction(async (tx) => {
      const id = newId()
      for (const { sql, paramsFor } of statements) await tx.execute(sql, paramsFor(id))
    }),
])
reportRatio('saving a note, against its bare statements', saving)
await db.close()
await rm(copy, { recursive: true })

async function openAndClose(folder: string): Promise<void> {
  const library = openLibraryFile(folder, LIBRARY_FILE)
  await prepareDatabase(library)
  await library.close()
}

async function saveNote(ctx: WriteContext, id: NoteId): Promise<void> {
  const content = 'Tomato soup for Sunday'
  await ctx.insert(notes, noteRow({ id, content }))
  await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload: { content } })
}

/** The SQL statements that save a note, to be repeated for other notes without `runWrite`. */
async function statementsOfSaving(tx: LibraryTransaction) {
  const noteId = newId()
  const found: { sql: Sql; paramsFor: (id: string) => SqlParams }[] = []
  const recording: LibraryTransaction = {
    ...tx,
    execute(sql, params = []) {
      const paramsFor = (id: string) =>
        params.map((value) => (typeof value === 'string' ? value.replaceAll(noteId, id) : value))
      found.push({ sql, paramsFor })
      return tx.execute(sql, params)
    },
  }
  await runWriteIn(recording, saveNote, [noteId])
  return found
}
