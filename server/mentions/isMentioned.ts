import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { named_things } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'

type Link = { item_id: NoteId; entity_id: ThingId | null }

/** Whether the note mentions the thing. Ignores mentions that the person has removed. */
export function isMentioned(rows: AccountRows, { item_id, entity_id }: Link): boolean {
  const isOfThing = Sql`"item_id" = ? AND "entity_id" = ? AND "verdict" IS NOT 'removed'
    AND "deleted_at" IS NULL`
  return rows.where(named_things, isOfThing, item_id, entity_id).length > 0
}
