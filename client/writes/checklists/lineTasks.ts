import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type LineTask, lineTaskOf } from '@fendles/core/tasks/checklists/hand-over/lineTask'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { WriteContext } from '../runWrite'

/**
 * Prefix of library facts, followed by a note's id. The value lists tasks that were deleted on
 * this device together with their lines, and when. If such a line comes back, its task is restored,
 * unless the task's `deleted_at` shows that it was deleted at another time.
 */
const DELETED_WITH_LINE_PREFIX = 'note-checklist-removed:'
const MAX_REMEMBERED = 200

/** All tasks that the note has or had, oldest first. */
export async function readLineTasks(tx: LibraryReader, noteId: NoteId): Promise<LineTask[]> {
  const links = await tx.getAll<StoredRow<typeof thingLinks>>(
    Sql`SELECT * FROM ${quoteIdent(thingLinks.name)} WHERE item_id = ?`,
    [noteId],
  )
  if (links.length === 0) return []
  const ids = JSON.stringify(links.map(({ entity_id }) => entity_id))
  const tasks = await tx.getAll<StoredRow<typeof things>>(
    Sql`SELECT * FROM ${quoteIdent(things.name)} WHERE kind = 'task' AND id IN ${JSON_LIST_SQL}
    ORDER BY created_at, id`,
    [ids],
  )
  const children = await tx.getAll<{ id: string; count: number }>(
    Sql`SELECT parent_entity_id AS id, count(*) AS count FROM ${quoteIdent(things.name)}
    WHERE deleted_at IS NULL AND parent_entity_id IN ${JSON_LIST_SQL} GROUP BY 1`,
    [ids],
  )
  const deletedWithLine = await readDeletedWithLine(tx, noteId)
  const linkOf = new Map(links.map((link) => [link.entity_id, link]))
  const countOf = new Map(children.map(({ id, count }) => [id, count]))
  return tasks.flatMap((task) => {
    const link = linkOf.get(task.id)
    if (!link) return []
    const liveChildren = countOf.get(task.id) ?? 0
    const wentWithLine =
      task.deleted_at !== null && deletedWithLine.get(task.id) === task.deleted_at
    return lineTaskOf({ task, link, liveChildren, wentWithLine })
  })
}

export async function rememberDeletedWithLine(
  { tx, now }: Pick<WriteContext, 'tx' | 'now'>,
  noteId: NoteId,
  taskIds: readonly ThingId[],
): Promise<void> {
  if (taskIds.length === 0) return
  const remembered = await readDeletedWithLine(tx, noteId)
  const entries = [...remembered, ...taskIds.map((id) => [id, now] as const)].slice(-MAX_REMEMBERED)
  await writeLibraryFact(tx, DELETED_WITH_LINE_PREFIX + noteId, JSON.stringify(entries))
}

/** When tasks were deleted on this device together with their lines, by task id. */
export async function readDeletedWithLine(
  tx: LibraryReader,
  noteId: NoteId,
): Promise<Map<string, string>> {
  return new Map(JSON.parse((await readLibraryFact(tx, DELETED_WITH_LINE_PREFIX + noteId)) ?? '[]'))
}
