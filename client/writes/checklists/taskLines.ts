import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { type BlockAnchor, readAnchor } from '@fendles/core/tasks/blockAnchor'
import type { TaskLine } from '@fendles/core/tasks/checklists/tickChecklistLines'
import { addToGroup } from '@fendles/core/values/addToGroup'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'

type LineRow = { [Field in keyof BlockAnchor]: BlockAnchor[Field] | null } & {
  noteId: NoteId
  state: string | null
  lineChar: string | null
  subtask: number
}

export async function readTaskLines(
  tx: LibraryReader,
  taskIds: readonly ThingId[],
): Promise<Map<NoteId, TaskLine[]>> {
  // The "+" makes SQLite search by the ids instead of the kind.
  const rows = await tx.getAll<LineRow>(
    Sql`SELECT l.item_id AS noteId, l.anchor_start AS anchorStart, l.anchor_end AS anchorEnd,
      l.anchor_hash AS anchorHash, l.anchor_text AS anchorText, l.line_char AS lineChar,
      e.state, e.parent_entity_id IS NOT NULL AS subtask
    FROM entities e JOIN item_entities l ON l.entity_id = e.id
    WHERE e.id IN ${JSON_LIST_SQL} AND +e.kind = 'task'
      AND e.deleted_at IS NULL AND l.deleted_at IS NULL
    ORDER BY l.item_id, l.anchor_start`,
    [JSON.stringify(taskIds)],
  )
  const lines = new Map<NoteId, TaskLine[]>()
  for (const { noteId, lineChar, ...row } of rows) {
    const anchor = readAnchor(row)
    if (!anchor) continue
    const state = row.state === 'done' ? 'done' : 'open'
    addToGroup(lines, noteId, { ...anchor, lineChar, state, subtask: row.subtask === 1 })
  }
  return lines
}
