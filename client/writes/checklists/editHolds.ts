import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { addToGroup } from '@fendles/core/values/addToGroup'
import type { OutboxOp } from '@fendles/core/wire/operations'
import {
  readLibraryFacts,
  readLibraryFactsWithPrefix,
  writeLibraryFact,
} from '../../database/libraryFactTable'
import type { LibraryReader, LibraryTransaction } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { isDeletedHereSql } from '../../schema/deletedHere'
import { isRefusedNoteSql } from '../../schema/refusedNote'
import type { HoldRule } from '../holdRule'
import { makesNote, thingIdOfOp } from '../operations'
import { rowsTouchedByOp } from '../rowsTouchedByOp'
import type { WriteContext } from '../runWrite'
import type { SettleStep } from '../settleStep'

// Text typed in a note is sent with the note's document, but the changes it makes to tasks are sent as operations.
// These operations wait until the text has been sent, because the server couldn't find a task's checkbox otherwise.

/** Prefix of library facts, followed by the id of a held operation. The value is the update it waits for. */
const DEPENDENCY_PREFIX = 'note-edit-dependency:'

export type Edit = { noteId: NoteId; updateId: string }

export async function holdUntilTextIsSent(
  { tx }: Pick<WriteContext, 'tx'>,
  ops: readonly OutboxOp[],
  { noteId, updateId }: Edit,
): Promise<void> {
  const edit = JSON.stringify({ noteId, updateId })
  for (const { opId } of ops) await writeLibraryFact(tx, DEPENDENCY_PREFIX + opId, edit)
}

/**
 * Lets operations be sent without the note's text that they were waiting for. Called when the
 * server has refused the text, or when the note was deleted elsewhere.
 */
export async function releaseHeldOps(tx: LibraryTransaction, noteId: NoteId): Promise<void> {
  const edits = await readLibraryFactsWithPrefix(tx, DEPENDENCY_PREFIX)
  for (const [name, value] of edits) {
    if (readEdit(value).noteId === noteId) await writeLibraryFact(tx, name, null)
  }
}

/**
 * Holds operations until the text they depend on has been sent. Later changes to the same tasks
 * wait as well.
 */
export const textBeforeItsTasks: HoldRule = {
  /**
   * The thing links of a new note wait until the server has created the note. If both were sent together and creating
   * the note failed temporarily, the server would refuse the links permanently.
   */
  mustFollow(later, earlier) {
    const isLink = later.entity === 'item_entity'
    return isLink && makesNote(earlier) && later.entityId === earlier.entityId
  },

  async findWaiting(db, ops) {
    const waiting = await findHeld(db, ops)
    if (waiting.size === 0) return waiting
    const things = new Set<string>()
    const tickedNotes = new Set<NoteId>()
    const previousIds = await readPreviousIds(db, ops)
    const notesOfThings = await readNotesOfThings(db, ops)
    for (const op of ops) {
      const ids = changedThingIds(op)
      const noteIds = ids.flatMap((id) => notesOfThings.get(id) ?? [])
      // The server creates the next task of a repeating one when it gets the tick.
      const touched = [...ids, ...ids.flatMap((id) => previousIds.get(id) ?? [])]
      // When a line is ticked, the server checks whether its list is done. So lines that joined or left a list in the same
      // note later must do so after the tick.
      const changesTickedList = movesLine(op) && noteIds.some((id) => tickedNotes.has(id))
      if (touched.some((id) => things.has(id)) || changesTickedList) waiting.add(op.opId)
      if (!waiting.has(op.opId)) continue
      for (const id of touched) things.add(id)
      if (op.entity === 'task_action') for (const id of noteIds) tickedNotes.add(id)
    }
    return waiting
  },
}

/** For each changed task that was created by completing a repeating one, the id of the completed task. */
async function readPreviousIds(
  db: LibraryReader,
  ops: readonly OutboxOp[],
): Promise<Map<string, string>> {
  const rows = await db.getAll<{ id: string; previousId: string }>(
    Sql`SELECT id, recurring_parent_id AS previousId FROM entities
    WHERE recurring_parent_id IS NOT NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(ops.flatMap(changedThingIds))],
  )
  return new Map(rows.map(({ id, previousId }) => [id, previousId]))
}

/** The notes that each changed thing, or its list, is or was on. */
async function readNotesOfThings(
  db: LibraryReader,
  ops: readonly OutboxOp[],
): Promise<Map<string, NoteId[]>> {
  const rows = await db.getAll<{ id: string; noteId: NoteId }>(
    Sql`SELECT thing.id, link.item_id AS noteId FROM entities thing
    JOIN item_entities link ON link.entity_id IN (thing.id, thing.parent_entity_id)
    WHERE thing.id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(ops.flatMap(changedThingIds))],
  )
  const notes = new Map<string, NoteId[]>()
  for (const { id, noteId } of rows) addToGroup(notes, id, noteId)
  return notes
}

function movesLine(op: OutboxOp): boolean {
  return op.entity === 'entity' && (op.op === 'delete' || op.payload.parentEntityId !== undefined)
}

/**
 * Doesn't include notes. Operations that create or move a note also send the note's text, so they
 * must never wait for tasks that are waiting for that text.
 */
function changedThingIds(op: OutboxOp): string[] {
  const rows = rowsTouchedByOp(op).filter(({ table }) => table === 'entities')
  const thingId = thingIdOfOp(op)
  return [...rows.map(({ id }) => id), ...(thingId ? [thingId] : [])]
}

async function findHeld(db: LibraryReader, ops: readonly OutboxOp[]): Promise<Set<string>> {
  const names = ops.map(({ opId }) => DEPENDENCY_PREFIX + opId)
  const edits = [...(await readLibraryFacts(db, names))]
  if (edits.length === 0) return new Set()
  // The text of a note that was deleted here or refused by the server isn't sent, so nothing waits for it.
  const toSend = await db.getAll<{ id: string }>(
    Sql`SELECT id FROM note_text_updates u WHERE id IN ${JSON_LIST_SQL}
      AND NOT ${isDeletedHereSql(Sql`u.item_id`)}
      AND NOT ${isRefusedNoteSql(Sql`u.item_id`)}`,
    [JSON.stringify(edits.map(([, value]) => readEdit(value).updateId))],
  )
  const idsToSend = new Set(toSend.map(({ id }) => id))
  return new Set(
    edits
      .filter(([, value]) => idsToSend.has(readEdit(value).updateId))
      .map(([name]) => name.slice(DEPENDENCY_PREFIX.length)),
  )
}

function readEdit(value: string): Edit {
  return JSON.parse(value)
}

export async function forgetHolds(
  tx: LibraryTransaction,
  ops: readonly { opId: string }[],
): Promise<void> {
  await tx.execute(Sql`DELETE FROM client_state WHERE name IN ${JSON_LIST_SQL}`, [
    JSON.stringify(ops.map(({ opId }) => DEPENDENCY_PREFIX + opId)),
  ])
}

export const settleEditHold: SettleStep = { ended: forgetHolds }
