import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { chosenNoteIdSql } from '@fendles/core/tasks/taskConditions'
import { claimOnFirstChange } from '@fendles/core/tasks/taskOrigin'
import { makeNote } from '../notes/makeNote'
import { fendlesOfNote } from '../notes/noteFilings'
import type { WriteContext } from '../runWrite'
import { liveSubtasks, liveTask, originOf } from '../tasks/liveTask'
import { TaskRuleError } from '../tasks/taskRuleError'
import { writeLink } from '../things/thingLinks'
import { insertTask } from './insertTask'

/** Creates a note whose checklist contains the task's subtasks. The task itself stays, without them. */
export async function convertToNote(ctx: WriteContext, taskId: ThingId): Promise<NoteId> {
  const task = await liveTask(ctx.tx, taskId)
  if (task.parent_entity_id !== null) throw new TaskRuleError('A subtask cannot become a note.')
  const subtasks = await liveSubtasks(ctx.tx, taskId)
  if (subtasks.length === 0) {
    throw new TaskRuleError('This task has no subtasks to make a note of.')
  }
  const fendles = await fendlesOfTask(ctx, taskId)

  const boxes = subtasks.map(({ state }) => (state === 'done' ? '- [x] ' : '- [ ] '))
  const content = subtasks.map(({ name }, index) => boxes[index] + name).join('\n')
  const { id: noteId } = await makeNote(ctx, { title: task.name, content, fendles })
  const isDone = subtasks.every(({ state }) => state === 'done')
  const checklistTaskId = await insertTask(ctx, {
    name: task.name,
    state: isDone ? 'done' : 'open',
    convertedFromId: taskId,
  })
  await writeLink(ctx, { noteId, thingId: checklistTaskId })

  let lineStart = 0
  for (const [index, subtask] of subtasks.entries()) {
    const { id, name } = subtask
    const start = lineStart + (boxes[index]?.length ?? 0)
    lineStart = start + name.length + 1
    const claim = claimOnFirstChange(originOf(subtask))
    const columns = { parent_entity_id: checklistTaskId, ...claim, updated_at: ctx.now }
    await ctx.update(things, id, columns)
    const payload = { parentEntityId: checklistTaskId, ...claim }
    await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
    const anchor = anchorize(content, start, start + name.length)
    await writeLink(ctx, { noteId, thingId: id, anchor })
  }
  await writeLink(ctx, { noteId, thingId: taskId })
  return noteId
}

async function fendlesOfTask({ tx }: WriteContext, taskId: ThingId): Promise<FendleId[]> {
  const note = await tx.get<{ id: NoteId | null }>(
    Sql`SELECT ${chosenNoteIdSql(Sql`entities`)} AS id FROM entities WHERE id = ?`,
    [taskId],
  )
  if (!note?.id) throw new TaskRuleError('This task has no note on this computer.')
  return fendlesOfNote(tx, note.id)
}
