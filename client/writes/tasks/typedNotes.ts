import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { typedTaskSql } from '@fendles/core/tasks/taskConditions'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { deleteNotes } from '../notes/deleteNotes'
import type { WriteContext } from '../runWrite'
import { writeLink } from '../things/thingLinks'

/** A note that was created for a task and contains only the task's text. */
export type TypedNote = {
  noteId: NoteId
  words: string
  /** The task that the words belong to. Later tasks of its series and its former subtasks are on the note too. */
  ownerId: ThingId
}

const MADE_AS_TASK_SQL = Sql`EXISTS (SELECT 1 FROM item_entities first_link
  JOIN entities first ON first.id = first_link.entity_id
  WHERE first_link.item_id = note.id AND first.kind = 'task' AND first.created_at = note.created_at)`
const HAS_FILES_SQL = Sql`EXISTS (
  SELECT 1 FROM recordings WHERE item_id = note.id AND deleted_at IS NULL
  UNION ALL SELECT 1 FROM attachments WHERE item_id = note.id AND deleted_at IS NULL
  UNION ALL SELECT 1 FROM files_to_send WHERE item_id = note.id)`

/**
 * Notes that were created only for this task or, if it repeats, for the first task of its series.
 * They aren't shown among the notes.
 */
export function typedNotesOf(tx: LibraryReader, taskId: ThingId): Promise<TypedNote[]> {
  return tx.getAll<TypedNote>(
    Sql`SELECT note.id AS noteId, owner.anchor_text AS words, owner.entity_id AS ownerId
    FROM item_entities link JOIN items note ON note.id = link.item_id
      JOIN item_entities owner ON owner.item_id = note.id AND owner.deleted_at IS NULL
        AND owner.anchor_text = trim(note.content, char(32, 9, 10, 13))
    WHERE link.entity_id = ? AND link.deleted_at IS NULL AND note.deleted_at IS NULL
      AND (coalesce(note.title, '') = '' OR note.title_source = 'llm')
      AND ${typedTaskSql(Sql`note`)} AND ${MADE_AS_TASK_SQL} AND NOT ${HAS_FILES_SQL}`,
    [taskId],
  )
}

/**
 * Deletes notes that were created only for a task, when that task is deleted or moved. Otherwise, they would appear among
 * the notes. If a task other than `goneIds` remains, such as the next one of a series, links the note to that task
 * instead. Returns the deleted notes' ids.
 */
export async function deleteTypedNotes(
  ctx: WriteContext,
  typedNotes: readonly TypedNote[],
  goneIds: readonly ThingId[],
): Promise<NoteId[]> {
  const gone: NoteId[] = []
  for (const { noteId, words } of typedNotes) {
    const next = await ctx.tx.get<{ id: ThingId }>(
      Sql`SELECT task.id FROM item_entities link JOIN entities task ON task.id = link.entity_id
      WHERE link.item_id = ? AND link.deleted_at IS NULL AND task.deleted_at IS NULL
        AND task.kind = 'task' AND task.id NOT IN ${JSON_LIST_SQL}
      ORDER BY task.created_at DESC, task.id LIMIT 1`,
      [noteId, JSON.stringify(goneIds)],
    )
    if (next) {
      const anchor = anchorize(words, 0, words.length)
      await writeLink(ctx, { noteId, thingId: next.id, anchor })
    } else {
      await deleteNotes(ctx, [noteId])
      gone.push(noteId)
    }
  }
  return gone
}
