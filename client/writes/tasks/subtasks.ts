import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { chosenNoteIdSql } from '@fendles/core/tasks/taskConditions'
import { typedTaskText } from '@fendles/core/tasks/taskName'
import { claimOnFirstChange, type TaskOrigin } from '@fendles/core/tasks/taskOrigin'
import type { LibraryReader } from '../../database/port'
import { insertTask } from '../checklists/insertTask'
import type { WriteContext } from '../runWrite'
import { dropLink, writeLink } from '../things/thingLinks'
import { liveSubtasks, liveTask, originOf } from './liveTask'
import { TaskRuleError } from './taskRuleError'

/** Adds a subtask without writing it into a note's text. */
export async function addSubtask(
  ctx: WriteContext,
  { taskId, name: wantedName }: { taskId: ThingId; name: string },
): Promise<ThingId> {
  const parent = await liveTask(ctx.tx, taskId)
  if (parent.parent_entity_id !== null) throw new TaskRuleError('A subtask cannot have subtasks.')
  // Don't shorten the text, because the name is the only place where it is stored.
  const name = typedTaskText(wantedName)
  if (name === null) throw new TaskRuleError('A subtask needs some words.')
  return insertTask(ctx, { name, parentId: taskId })
}

type MadeOwnTask = {
  taskId: ThingId
  parentId: ThingId
  noteId: NoteId
  linkWritten: boolean
  origin: TaskOrigin | null
  sortKey: string | null
}

/** Turns a subtask into a task of its own, which stays on the parent's note. */
export async function makeOwnTask(ctx: WriteContext, taskId: ThingId): Promise<MadeOwnTask> {
  const task = await liveTask(ctx.tx, taskId)
  const parentId = task.parent_entity_id
  if (parentId === null) throw new TaskRuleError('This is already a task of its own.')
  const noteId = await noteOfTask(ctx.tx, taskId)
  const link = await ctx.tx.get(
    Sql`SELECT 1 FROM item_entities WHERE id = ? AND deleted_at IS NULL`,
    [pairId(noteId, taskId)],
  )
  const origin = originOf(task)
  await changePosition(ctx, taskId, {
    parentId: null,
    sortKey: null,
    ...claimOnFirstChange(origin),
  })
  if (!link) await writeLink(ctx, { noteId, thingId: taskId })
  return { taskId, parentId, noteId, linkWritten: !link, origin, sortKey: task.sort_key }
}

export async function undoMakeOwnTask(ctx: WriteContext, made: MadeOwnTask): Promise<void> {
  const { taskId, parentId, noteId, linkWritten, sortKey } = made
  const task = await liveTask(ctx.tx, taskId)
  const parent = await liveTask(ctx.tx, parentId)
  const isElsewhere = task.parent_entity_id !== null || parent.parent_entity_id !== null
  if (isElsewhere || (await liveSubtasks(ctx.tx, taskId)).length > 0) {
    throw new TaskRuleError('This task cannot go back under its old task now.')
  }
  const origin = originOf(task)
  const wasFound = made.origin === 'found' && origin === 'person'
  const originChange = wasFound ? ({ origin: 'found' } as const) : claimOnFirstChange(origin)
  await changePosition(ctx, taskId, { parentId, sortKey, ...originChange })
  if (linkWritten) await dropLink(ctx, noteId, taskId)
}

type ListPosition = {
  parentId: ThingId | null
  sortKey: string | null
  origin?: 'person' | 'found'
}

async function changePosition(
  ctx: WriteContext,
  id: ThingId,
  { parentId, sortKey, origin }: ListPosition,
) {
  const columns = { parent_entity_id: parentId, sort_key: sortKey, origin }
  await ctx.update(things, id, { ...columns, updated_at: ctx.now })
  const payload = { parentEntityId: parentId, sortKey, origin }
  await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
}

async function noteOfTask(tx: LibraryReader, taskId: ThingId): Promise<NoteId> {
  const row = await tx.get<{ noteId: NoteId | null }>(
    Sql`SELECT ${chosenNoteIdSql(Sql`entities`)} AS noteId FROM entities WHERE id = ?`,
    [taskId],
  )
  if (row?.noteId) return row.noteId
  throw new TaskRuleError('The note this task belongs to is not on this computer.')
}
