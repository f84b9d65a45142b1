import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type {
  LineTaskChange,
  LineTaskPlan,
  NewLineTask,
} from '@fendles/core/tasks/checklists/hand-over/lineTaskPlan'
import { personsFirstWrite } from '@fendles/core/tasks/taskOrigin'
import type { WriteContext } from '../runWrite'
import { completeTask, reopenTask } from '../tasks/taskActions'
import { dropLink, writeLink } from '../things/thingLinks'
import { insertTask } from './insertTask'
import { rememberWentWithLine } from './lineTasks'
import { takeBackLinks, takeBackRenames } from './outdatedOps'

/** Makes, changes, ticks and removes the tasks of a note's lines as planned. */
export async function writeLineTasks(
  ctx: WriteContext,
  noteId: NoteId,
  { makes, changes, removals }: LineTaskPlan,
): Promise<void> {
  for (const task of makes) await makeRow(ctx, noteId, task)
  for (const change of changes) await changeRow(ctx, noteId, change)
  // Two tasks of one line were made on two devices. The server brings them together.
  const gone = removals.filter(({ heir }) => heir === undefined).map(({ task }) => task.id)
  for (const id of gone) await removeWithLine(ctx, noteId, id)
  await rememberWentWithLine(ctx, noteId, gone)
  await reopenLists(ctx, makes)
}

async function makeRow(ctx: WriteContext, noteId: NoteId, task: NewLineTask): Promise<void> {
  const { spot, ...facts } = task
  await insertTask(ctx, facts)
  await writeLink(ctx, { noteId, thingId: task.id, ...spot })
}

async function changeRow(ctx: WriteContext, noteId: NoteId, change: LineTaskChange): Promise<void> {
  const { task, isBack, name, parentId, sortKey, spot, state } = change
  const { id } = task
  const fields = { name, parentId, sortKey }
  if (isBack || Object.values(fields).some((value) => value !== undefined)) {
    // A found task whose line got a box is the person's, as one that they rename.
    const isClaimed = name !== undefined || (parentId !== undefined && task.parentId === null)
    const { origin } = isClaimed ? personsFirstWrite(task.origin) : {}
    const isRename = name !== undefined && !isBack
    const nameBefore = isRename ? await takeBackRenames(ctx.tx, id) : undefined
    await ctx.update(things, id, {
      name,
      name_status: name === undefined ? undefined : 'corrected',
      parent_entity_id: parentId,
      sort_key: sortKey,
      origin,
      deleted_at: isBack ? null : undefined,
      updated_at: ctx.now,
    })
    const payload = {
      name,
      // Renamed elsewhere meanwhile, it gets both changes.
      replacesName: isRename ? (nameBefore ?? task.name) : undefined,
      parentEntityId: parentId,
      sortKey,
      origin,
    }
    await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
  }
  if (spot) {
    await takeBackLinks(ctx.tx, noteId, id)
    await writeLink(ctx, { noteId, thingId: id, ...spot })
  }
  if (state) await (state === 'done' ? completeTask : reopenTask)(ctx, id)
}

async function removeWithLine(ctx: WriteContext, noteId: NoteId, id: ThingId): Promise<void> {
  await dropLink(ctx, noteId, id)
  await ctx.update(things, id, { deleted_at: ctx.now, updated_at: ctx.now })
  await ctx.queue({ entity: 'entity', entityId: id, op: 'delete', payload: { withLine: true } })
}

/** A finished list that gets something new to do is open again. */
async function reopenLists(ctx: WriteContext, made: readonly NewLineTask[]): Promise<void> {
  const own = new Set(made.map(({ id }) => id))
  const parents = made.flatMap(({ state, parentId }) =>
    state === 'open' && parentId !== null && !own.has(parentId) ? parentId : [],
  )
  for (const id of new Set(parents)) {
    const done = await ctx.tx.get(Sql`SELECT 1 FROM entities WHERE id = ? AND state = 'done'`, [id])
    if (done) await reopenTask(ctx, id)
  }
}
