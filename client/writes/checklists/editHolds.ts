import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import {
  readClientStates,
  readClientStatesWithPrefix,
  removeClientState,
  writeClientState,
} from '../../database/clientState'
import type { LibraryReader, LibraryTransaction } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { isDeletedHereSql } from '../../schema/deletedHere'
import { isRefusedNoteSql } from '../../schema/refusedNote'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import type { HoldRule } from '../holdRule'
import { thingIdOfOp } from '../operations'
import { rowsTouchedByOp } from '../rowsTouchedByOp'
import type { WriteContext } from '../runWrite'
import type { SettleStep } from '../settleStep'

// Text typed in a note is sent with the note's document, but the changes it makes to tasks are sent as operations.
// These operations wait until the text has been sent, because the server couldn't find a task's checkbox otherwise.

/** For each held operation, `client_state` stores the update it waits for, under this prefix and the operation's id. */
const DEPENDENCY_PREFIX = 'note-edit-dependency:'

export type Edit = { noteId: NoteId; updateId: string }

export async function holdUntilTextIsSent(
  { tx }: Pick<WriteContext, 'tx'>,
  ops: readonly OutboxOp[],
  { noteId, updateId }: Edit,
): Promise<void> {
  const edit = JSON.stringify({ noteId, updateId })
  for (const { opId } of ops) await writeClientState(tx, DEPENDENCY_PREFIX + opId, edit)
}

/**
 * If an earlier change to one of the tasks is waiting for a note's text, holds `ops` until all text
 * typed so far is sent. The server needs the text to update the task's checkbox in the note.
 */
export async function holdWithWaitingTasks(
  ctx: WriteContext,
  taskIds: readonly ThingId[],
  ops: readonly OutboxOp[],
): Promise<void> {
  const edit = await ctx.tx.get<Edit>(
    Sql`SELECT u.item_id AS noteId, u.id AS updateId
    FROM ${MAIN_OPS_SQL} op JOIN client_state d ON d.name = ${quoteText(DEPENDENCY_PREFIX)} || op.op_id
    JOIN note_text_updates u ON u.item_id = d.value ->> '$.noteId'
    WHERE op.entity = 'entity' AND op.entity_id IN ${JSON_LIST_SQL}
    ORDER BY u.created_at DESC, u.id DESC LIMIT 1`,
    [JSON.stringify(taskIds)],
  )
  if (edit) await holdUntilTextIsSent(ctx, ops, edit)
}

/**
 * Lets operations be sent without the note's text that they were waiting for. Called when the
 * server has refused the text, or when the note was deleted elsewhere.
 */
export async function releaseHeldOps(tx: LibraryTransaction, noteId: NoteId): Promise<void> {
  const edits = await readClientStatesWithPrefix(tx, DEPENDENCY_PREFIX)
  for (const [name, value] of edits) {
    if (readEdit(value).noteId === noteId) await removeClientState(tx, name)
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
    if (later.entity !== 'item_entity' || earlier.entity !== 'item') return false
    const makesNote = earlier.op === 'upsert' && earlier.payload.source !== undefined
    return makesNote && later.entityId === earlier.entityId
  },

  async findWaiting(db, ops) {
    const waiting = await findHeld(db, ops)
    const things = new Set<string>()
    let hasTick = false
    for (const op of waiting.size > 0 ? ops : []) {
      const touched = changedThingIds(op)
      // When a line is ticked, the server checks whether its list is done. So lines that joined or left the list later must
      // do so after the tick.
      if (touched.some((id) => things.has(id)) || (hasTick && movesLine(op))) waiting.add(op.opId)
      if (!waiting.has(op.opId)) continue
      for (const id of touched) things.add(id)
      hasTick ||= op.entity === 'task_action'
    }
    return waiting
  },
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
  const edits = [...(await readClientStates(db, names))]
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
