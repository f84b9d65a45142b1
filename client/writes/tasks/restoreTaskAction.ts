import type { ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { restoreTaskActionText } from '@fendles/core/tasks/checklists/restoreTaskActionText'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from '../../database/port'
import { readTaskLines } from '../checklists/taskLines'
import { boxesFor } from '../checklists/tickBoxesInText'
import { liveNoteText } from '../note-document/liveNoteText'
import { runWriteIn, type WriteContext } from '../runWrite'
import { updateNextTask } from './repeatTasks'
import {
  clearTaskActionSnapshot,
  readTaskActionSnapshot,
  SNAPSHOT_PREFIX,
  type TaskActionSnapshot,
} from './taskActionSnapshot'

type TaskEntry = TaskActionSnapshot['tasks'][number]
type NoteEntry = TaskActionSnapshot['notes'][number]

/** Reverts a refused action on tasks and checkboxes, except where something has changed since. */
export async function restoreRefusedTaskAction(
  tx: LibraryTransaction,
  opId: string,
): Promise<void> {
  const snapshot = await readTaskActionSnapshot(tx, opId)
  // Without a snapshot, the next download corrects the rows.
  if (!snapshot) return
  await runWriteIn(tx, revertAction, [snapshot])
  await clearTaskActionSnapshot(tx, opId)
}

/**
 * Reverts refused actions that weren't reverted at the time, such as those refused in an earlier version of the app.
 */
export async function settleLeftoverTaskRefusals(db: LibraryDatabase): Promise<void> {
  const leftOver = await db.getAll<{ opId: string }>(
    Sql`WITH snapshots AS (SELECT substr(name, length(?1) + 1) AS opId,
        CASE WHEN json_valid(value) THEN value ->> '$.outcome' ELSE 'unreadable' END AS outcome
      FROM client_state WHERE substr(name, 1, length(?1)) = ?1)
    SELECT opId FROM snapshots WHERE outcome = 'refused'
      OR (outcome = 'pending' AND opId IN (SELECT op_id FROM refused_writes))`,
    [SNAPSHOT_PREFIX],
  )
  for (const { opId } of leftOver) {
    await db.writeTransaction((tx) => restoreRefusedTaskAction(tx, opId))
  }
}

/**
 * Uses a bulk write, which doesn't mark the rows for upload. The server refused the action, so it has nothing to
 * revert.
 */
function revertAction(
  ctx: WriteContext,
  { tasks, notes: changedNotes }: TaskActionSnapshot,
): Promise<void> {
  return ctx.bulk(async () => {
    const restored: TaskEntry[] = []
    for (const task of tasks) {
      if (await revertTask(ctx, task)) restored.push(task)
    }
    for (const { id, after } of restored) await updateNextTask(ctx, { id, state: after.state })
    const context = { restored: restored.map(({ id }) => id), hasTasks: tasks.length > 0 }
    for (const note of changedNotes) {
      const content = await revertedText(ctx.tx, note, context)
      if (content !== null) await ctx.update(notes, note.id, { content })
    }
  })
}

async function revertTask(ctx: WriteContext, { id, before, after, originChange }: TaskEntry) {
  const task = await ctx.tx.get<StoredRow<typeof things>>(
    Sql`SELECT * FROM entities WHERE id = ? AND deleted_at IS NULL
      AND state IS ? AND state_at IS ? AND state_change_id IS ?`,
    [id, after.state, after.stateAt, after.stateChangeId],
  )
  if (!task) return false
  await ctx.update(things, id, {
    state: before.state,
    state_at: before.stateAt,
    state_change_id: before.stateChangeId,
    origin: originChange && task.origin === originChange.after ? originChange.before : undefined,
  })
  return true
}

/** Null if the note was deleted, its tasks have changed since, or one of the checkboxes can't be found. */
async function revertedText(
  tx: LibraryReader,
  { id, before, after }: NoteEntry,
  { restored, hasTasks }: { restored: ThingId[]; hasTasks: boolean },
): Promise<string | null> {
  const current = await liveNoteText(tx, id)
  if (current === null) return null
  const lines = (await readTaskLines(tx, restored)).get(id) ?? []
  if (hasTasks && lines.length === 0) return null
  const boxes = await boxesFor(tx, { noteId: id, text: current }, lines)
  const text = restoreTaskActionText(before, after, current, lines, boxes)
  return text.ok ? text.text : null
}
