import { type NoteId, noteIdSchema, thingIdSchema } from '@fendles/core/ids/recordId'
import { named_things } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { namedThingSchema } from '@fendles/core/wire/namedThings'
import type { z } from 'zod'
import { decodeRow } from '../decodeRow'
import { makeRead, type Read } from '../makeRead'

export type NamedThingRow = StoredRow<typeof named_things>

/** `namedThingSchema` with the names that `decodeRow` returns, such as `noteId` for `itemId`. */
const decodedSchema = namedThingSchema.omit({ itemId: true, entityId: true }).extend({
  noteId: noteIdSchema,
  /** The thing in the library, if it has been saved there. */
  thingId: thingIdSchema.nullable().catch(null),
})

export type NamedThing = z.infer<typeof decodedSchema>

export function namedThingsRead(noteId: NoteId): Read<NamedThingRow> {
  return makeRead(
    Sql`SELECT * FROM named_things WHERE item_id = ? AND deleted_at IS NULL
    ORDER BY ordinal, created_at, id`,
    [noteId],
  )
}

/** Null if this build can't read the row. */
export function namedThingOf(row: NamedThingRow): NamedThing | null {
  return decodedSchema.safeParse(decodeRow(named_things, row)).data ?? null
}
