import { sha256Hex } from '@fendles/core/ids/digests'
import type { AccountId } from '@fendles/core/ids/recordId'
import { primaryKeyOf } from '@fendles/core/schema/defineTable'
import { Sql } from '@fendles/core/schema/sql'
import { readClientState } from '../../database/clientState'
import type { LibraryDatabase, SqlRow } from '../../database/port'
import {
  bulk_ops,
  client_state,
  note_text_updates,
  refused_writes,
} from '../../schema/deviceTables'
import { makeNoteOfDraft } from '../../writes/notes/saveCapture'
import {
  parseUnfinishedNote,
  UNFINISHED_NOTE_NAME,
  type UnfinishedNote,
  unreadableNoteName,
} from '../../writes/notes/unfinishedNote'
import { insertQueueEntries } from '../../writes/operations'
import { runWrite, type WriteContext } from '../../writes/runWrite'
import { copyChangedRows } from './copyChangedRows'
import { withLostChanges } from './lostChanges'
import { readMigratedPieces } from './migratedPieces'
import { insertOlderRows, olderRows } from './olderRows'
import type { StoredLibrary } from './storedLibrary'
import { opOfEntry, opOfRow, QUEUE, readQueueEntries } from './storedOps'
import { deviceTablesThatAre, isMigratedFact } from './tableMigration'

type Options = {
  userId: AccountId
  onError(context: string, error: unknown): void
}

type Fact = { name: string; value: string }

export function copyDeviceOnlyData(
  db: LibraryDatabase,
  older: StoredLibrary,
  { userId, onError }: Options,
): Promise<void> {
  return runWrite(db, copyInTransaction, [older, onError], { userId })
}

async function copyInTransaction(
  ctx: WriteContext,
  older: StoredLibrary,
  onError: Options['onError'],
): Promise<void> {
  const { tx } = ctx
  const pieces = await readMigratedPieces(tx, older.fileName)

  const copied = new Map<string, SqlRow[]>()
  for (const table of deviceTablesThatAre('copied')) {
    const key = primaryKeyOf(table)
    const rows = pieces.take(table.name, await olderRows(older, table.name), (row) =>
      String(row[key]),
    )
    await insertOlderRows(tx, table, rows)
    copied.set(table.name, rows)
  }

  const facts = (await readFacts(older)).filter(({ name }) => isMigratedFact(name))
  const newFacts = pieces.take(client_state.name, facts, ({ name, value }) =>
    [name, sha256Hex(value)].join(' '),
  )
  await insertOlderRows(tx, client_state, await withRoomForDraft(ctx, newFacts, onError))

  const entries = await withLostChanges(older, await readQueueEntries(older))
  const queue = pieces.take(QUEUE, entries, ({ id }) => id)
  const opRows = [bulk_ops, refused_writes].flatMap(({ name }) => copied.get(name) ?? [])
  const typing = copied.get(note_text_updates.name) ?? []
  await copyChangedRows(ctx, older, {
    ops: [...queue.map(opOfEntry), ...opRows.map(opOfRow)],
    typedNotes: typing.map(({ item_id }) => String(item_id)),
  })
  await insertQueueEntries(tx, queue)
  await pieces.save()
}

async function readFacts(older: StoredLibrary): Promise<Fact[]> {
  const facts = await olderRows(older, client_state.name)
  return facts.map(({ name, value }) => ({ name: String(name), value: String(value ?? '') }))
}

/** A library has only one draft. If the new library already has one, the older library's draft is saved as a note. */
async function withRoomForDraft(
  ctx: WriteContext,
  facts: Fact[],
  onError: Options['onError'],
): Promise<Fact[]> {
  const draft = facts.find(({ name }) => name === UNFINISHED_NOTE_NAME)
  if (!draft) return facts
  const others = facts.filter((fact) => fact !== draft)
  let unfinished: UnfinishedNote
  try {
    unfinished = parseUnfinishedNote(draft.value)
  } catch {
    return [...others, { ...draft, name: unreadableNoteName(ctx.newId()) }]
  }

  const currentDraft = await readClientState(ctx.tx, UNFINISHED_NOTE_NAME)
  const isSaved = await ctx.tx.get(Sql`SELECT 1 FROM items WHERE id = ?`, [unfinished.noteId])
  if (currentDraft === null && !isSaved) return facts
  // If this draft was migrated before, its files are already in the new library. A window with the
  // old app version may have changed its text since, so save only the text, as a new note.
  const wasMigrated = isSaved || currentDraft?.includes(unfinished.noteId)
  const rest = wasMigrated ? { noteId: ctx.newId(), files: [], recordings: [] } : {}
  const onTasksFailed = (error: unknown) => onError('making tasks of an unfinished note', error)
  await makeNoteOfDraft(ctx, { ...unfinished, ...rest }, { onTasksFailed })
  return others
}
