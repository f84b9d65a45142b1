import { sha256Hex } from '@fendles/core/ids/digests'
import { primaryKeyOf } from '@fendles/core/schema/defineTable'
import { readDeviceState } from '../../database/clientState'
import type { LibraryDatabase, LibraryReader, SqlRow } from '../../database/port'
import {
  readUnfinishedNote,
  UNFINISHED_NOTE_NAME,
  unreadableNoteName,
} from '../../note-text/unfinishedNote'
import {
  bulk_ops,
  client_state,
  note_text_updates,
  refused_writes,
} from '../../schema/deviceTables'
import { OPS_TABLE } from '../../schema/syncStatements'
import type { StoredOp } from '../../upload/storedOp'
import { makeNoteOfDraft } from '../../writes/notes/saveCapture'
import { insertQueueEntries, type QueueEntry } from '../../writes/operations'
import { runWrite, type WriteContext } from '../../writes/runWrite'
import { bringChangedRows } from './bringChangedRows'
import { deviceTablesThatAre, isCarriedFact } from './fates'
import { insertOlderRows, olderRows } from './olderRows'
import { readTakenPieces } from './takenPieces'

type TakeOver = {
  userId: string
  onError(context: string, error: unknown): void
}

type Fact = { name: string; value: string }

/** Takes over what only this device knows from the file of an earlier version, all or nothing. */
export function takeOverFile(
  db: LibraryDatabase,
  older: LibraryDatabase,
  { userId, onError }: TakeOver,
): Promise<void> {
  return runWrite(db, takeOver, [older, onError], { userId })
}

async function takeOver(
  ctx: WriteContext,
  older: LibraryDatabase,
  onError: TakeOver['onError'],
): Promise<void> {
  const { tx } = ctx
  const pieces = await readTakenPieces(tx, older.fileName)

  const carried = new Map<string, SqlRow[]>()
  for (const table of deviceTablesThatAre('carried')) {
    const key = primaryKeyOf(table)
    const rows = pieces.take(table.name, await olderRows(older, table), (row) => String(row[key]))
    await insertOlderRows(tx, table, rows)
    carried.set(table.name, rows)
  }

  const facts = (await readFacts(older)).filter(({ name }) => isCarriedFact(name))
  const newFacts = pieces.take(client_state.name, facts, ({ name, value }) =>
    [name, sha256Hex(value)].join(' '),
  )
  await insertOlderRows(tx, client_state, await withRoomForDraft(ctx, older, newFacts, onError))

  const queue = pieces.take('ps_crud', await readQueueEntries(older), ({ id }) => id)
  const opRows = [bulk_ops, refused_writes].flatMap(({ name }) => carried.get(name) ?? [])
  const typing = carried.get(note_text_updates.name) ?? []
  await bringChangedRows(ctx, older, {
    ops: [...queue.map(opOfEntry), ...opRows.map(opOfRow)],
    typedNotes: typing.map(({ item_id }) => String(item_id)),
  })
  await insertQueueEntries(tx, queue)
  await pieces.save()
}

async function readFacts(older: LibraryReader): Promise<Fact[]> {
  const facts = await older.getAll<{ name: string; value: string | null }>(
    'SELECT name, value FROM client_state',
  )
  return facts.map(({ name, value }) => ({ name, value: value ?? '' }))
}

/** A library has one unfinished note. If another was begun here, the older one becomes a note. */
async function withRoomForDraft(
  ctx: WriteContext,
  older: LibraryReader,
  facts: Fact[],
  onError: TakeOver['onError'],
): Promise<Fact[]> {
  const draft = facts.find(({ name }) => name === UNFINISHED_NOTE_NAME)
  if (!draft) return facts
  const others = facts.filter((fact) => fact !== draft)
  const unfinished = await readUnfinishedNote(older).catch(() => null)
  if (!unfinished) return [...others, { ...draft, name: unreadableNoteName(ctx.newId()) }]

  const here = await readDeviceState(ctx.tx, UNFINISHED_NOTE_NAME)
  const isSaved = await ctx.tx.get('SELECT 1 FROM items WHERE id = ?', [unfinished.noteId])
  if (here === null && !isSaved) return facts
  // A window with the earlier version went on with what had come over already, and with its files.
  const isKnown = isSaved || here?.includes(unfinished.noteId)
  const rest = isKnown ? { noteId: ctx.newId(), files: [], recordings: [] } : {}
  const onTasksFailed = (error: unknown) => onError('making tasks of an unfinished note', error)
  await makeNoteOfDraft(ctx, { ...unfinished, ...rest }, { onTasksFailed })
  return others
}

async function readQueueEntries(older: LibraryReader): Promise<QueueEntry[]> {
  const rows = await older.getAll<{ data: string }>(
    "SELECT data FROM ps_crud WHERE json_extract(data, '$.type') = ? ORDER BY id",
    [OPS_TABLE],
  )
  return rows.map(({ data }) => JSON.parse(data))
}

function opOfEntry({ id, data }: QueueEntry): StoredOp {
  const { entity, entity_id: entityId, op, payload, client_updated_at: clientUpdatedAt } = data
  return { opId: id, entity, entityId, op, payload, clientUpdatedAt }
}

function opOfRow(row: SqlRow): StoredOp {
  return {
    opId: String(row.op_id),
    entity: String(row.entity),
    entityId: String(row.entity_id),
    op: String(row.op),
    payload: String(row.payload),
    clientUpdatedAt: String(row.client_updated_at),
  }
}
