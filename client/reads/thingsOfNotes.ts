import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { SqlParams } from '../database/port'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'

export type PreviewThing = { noteId: NoteId; kind: string; attributes: string; name: string }

/** The things that the previews of these notes show. */
export function previewThingsForNotesRead(noteIds: readonly NoteId[]): Read<PreviewThing> {
  return previewThingsRead(JSON_LIST_SQL, [JSON.stringify(noteIds)])
}

/** `noteIds` is a select in parentheses. Things that look alike on a note come once. */
export function previewThingsRead(noteIds: Sql, params: SqlParams): Read<PreviewThing> {
  return makeRead(
    Sql`SELECT ie.item_id AS noteId, e.kind, e.attributes, e.name
    FROM item_entities ie JOIN items i ON i.id = ie.item_id JOIN entities e ON e.id = ie.entity_id
    WHERE ie.item_id IN ${noteIds}
      AND ie.deleted_at IS NULL AND i.deleted_at IS NULL AND e.deleted_at IS NULL
    GROUP BY ie.item_id, e.kind, e.attributes, e.name ORDER BY e.name, MIN(e.id)`,
    params,
  )
}

export function noteThingKindsRead(
  noteIds: readonly NoteId[],
): Read<{ noteId: NoteId; kind: string }> {
  return makeRead(
    Sql`SELECT DISTINCT ie.item_id AS noteId, e.kind
    FROM item_entities ie JOIN entities e ON e.id = ie.entity_id
    WHERE ie.item_id IN ${JSON_LIST_SQL}
      AND ie.deleted_at IS NULL AND e.deleted_at IS NULL
    ORDER BY ie.item_id, e.kind`,
    [JSON.stringify(noteIds)],
  )
}
