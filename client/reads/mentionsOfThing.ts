import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { BlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { makeRead, type Read } from './makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'

/** A note and where in its text it speaks of a thing, if anywhere. */
export type Mention = NamedNote & { noteId: NoteId } & {
  [Field in keyof BlockAnchor]: BlockAnchor[Field] | null
}

/** Nobody looks for a sentence behind so many signs; the note itself shows it. */
const READ_CHARS = 20_000

/** The newest notes that a thing is on. Those in the archive aren't among them. */
export function mentionsOfThingRead(thingId: ThingId, limit: number): Read<Mention> {
  return makeRead(
    Sql`SELECT i.id AS noteId, ${namingColumnsSql(Sql`i`, READ_CHARS)},
      link.anchor_start AS anchorStart, link.anchor_end AS anchorEnd,
      link.anchor_hash AS anchorHash, link.anchor_text AS anchorText
    FROM item_entities link CROSS JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
    WHERE link.entity_id = ? AND link.deleted_at IS NULL AND i.status <> 'archived'
    ORDER BY i.created_at DESC, i.id LIMIT ?`,
    [thingId, limit],
  )
}
