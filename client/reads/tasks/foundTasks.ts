import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'

type FoundTask = { id: ThingId; noteTitle: string | null; noteContent: string }

/** Tasks that the server found in these notes and that the person hasn't edited yet, without their subtasks. */
export function foundTasksRead(noteIds: readonly NoteId[]): Read<FoundTask> {
  return makeRead(
    Sql`SELECT e.id, n.title AS noteTitle, n.content AS noteContent
    FROM item_entities l JOIN entities e ON e.id = l.entity_id JOIN items n ON n.id = l.item_id
    WHERE l.item_id IN ${JSON_LIST_SQL} AND l.deleted_at IS NULL
      AND e.kind = 'task' AND e.origin = 'found' AND e.deleted_at IS NULL
      AND NOT EXISTS (SELECT 1 FROM entities p WHERE p.id = e.parent_entity_id
        AND p.origin = 'found' AND p.deleted_at IS NULL)
    GROUP BY e.id ORDER BY e.id`,
    [JSON.stringify(noteIds)],
  )
}
