import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { LineTask } from '@fendles/core/tasks/checklists/hand-over/lineTask'
import type {
  LineTaskChange,
  LineTaskPlan,
  NewLineTask,
} from '@fendles/core/tasks/checklists/hand-over/lineTaskPlan'
import { claimOnFirstChange } from '@fendles/core/tasks/taskOrigin'
import { rememberDeletions } from '../notes/rememberDeletions'
import type { WriteContext } from '../runWrite'
import { completeTask, reopenTask } from '../tasks/taskActions'
import { dropLink, writeLink } from '../things/thingLinks'
import { insertTask } from './insertTask'
import { rememberDeletedWithLine } from './lineTasks'
import { withdrawLinks, withdrawRenames } from './outdatedOps'

/** Carries out a plan, except for its `boxes`, which only the server ticks. */
export async function writeLineTasks(
  ctx: WriteContext,
  noteId: NoteId,
  { makes, changes, removals }: LineTaskPlan,
): Promise<void> {
  for (const task of makes) await makeRow(ctx, noteId, task)
  for (const change of changes) await changeRow(ctx, noteId, change)
  // If two devices created a task for the same line, the server merges them, so don't delete one here.
  const gone = removals.filter(({ heir }) => heir === undefined).map(({ task }) => task.id)
  for (const id of gone) await removeWithLine(ctx, noteId, id)
  await rememberDeletedWithLine(ctx, noteId, gone)
  if (gone.length > 0) await rememberDeletions(ctx, JSON.stringify(gone))
  const restored = changes.filter(({ isBack }) => isBack)
  await reopenLists(ctx, [
    ...makes,
    ...restored.map(({ task, ...change }) => ({ ...task, ...change })),
  ])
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
    // A task that AI found or that was imported becomes the person's own when they rename it or
    // give its line a checkbox.
    const isClaimed = name !== undefined || (parentId !== undefined && task.parentId === null)
    const { origin } = isClaimed ? claimOnFirstChange(task.origin) : {}
    const isRename = name !== undefined && !isBack
    const nameBefore = isRename ? await withdrawRenames(ctx.tx, id) : undefined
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
      // The server needs the old name to merge this rename with one from another device.
      replacesName: isRename ? (nameBefore ?? task.name) : undefined,
      parentEntityId: parentId,
      sortKey,
      origin,
    }
    await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
  }
  if (spot) {
    await withdrawLinks(ctx.tx, noteId, id)
    await writeLink(ctx, { noteId, thingId: id, ...spot })
  }
  if (state) await (state === 'done' ? completeTask : reopenTask)(ctx, id)
}

async function removeWithLine(ctx: WriteContext, noteId: NoteId, id: ThingId): Promise<void> {
  await dropLink(ctx, noteId, id)
  await ctx.update(things, id, { deleted_at: ctx.now, updated_at: ctx.now })
  await ctx.queue({ entity: 'entity', entityId: id, op: 'delete', payload: { withLine: true } })
}

async function reopenLists(
  ctx: WriteContext,
  lines: readonly Pick<LineTask, 'state' | 'parentId'>[],
): Promise<void> {
  const openLines = lines.filter(({ state }) => state === 'open')
  for (const id of new Set(openLines.flatMap(({ parentId }) => parentId ?? []))) {
    const done = await ctx.tx.get(Sql`SELECT 1 FROM entities WHERE id = ? AND state = 'done'`, [id])
    if (done) await reopenTask(ctx, id)
  }
}
