import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { BlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql } from '../notes/noteColumns'

/** A note that mentions a thing, and the position of the mention in its text, if known. */
export type Mention = NamedNote & { noteId: NoteId } & {
  [Field in keyof BlockAnchor]: BlockAnchor[Field] | null
}

export function mentionsOfThingRead(thingId: ThingId, limit: number): Read<Mention> {
  return makeRead(
    Sql`SELECT i.id AS noteId, ${namingColumnsSql(Sql`i`, null)},
      link.anchor_start AS anchorStart, link.anchor_end AS anchorEnd,
      link.anchor_hash AS anchorHash, link.anchor_text AS anchorText
    FROM item_entities link CROSS JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
    WHERE link.entity_id = ? AND link.deleted_at IS NULL AND i.status <> 'archived'
    ORDER BY i.created_at DESC, i.id LIMIT ?`,
    [thingId, limit],
  )
}
