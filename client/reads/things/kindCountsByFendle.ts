import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { makeRead, type Read } from '../makeRead'
import { liveThingsOfKindSql } from './thingsOfKind'

/**
 * Counts the things of a kind on each fendle and the fendles inside it. Things that are mentioned in a note count on
 * the note's fendles too.
 */
export function kindCountsByFendleRead(kind: ThingKind): Read<{ id: FendleId; count: number }> {
  return makeRead(
    Sql`WITH RECURSIVE things(id) AS MATERIALIZED (
        SELECT entities.id FROM entities WHERE ${liveThingsOfKindSql(kind)}),
      held(fendleId, thingId) AS (
        SELECT ec.category_id, things.id FROM things
          CROSS JOIN entity_categories ec ON ec.entity_id = things.id AND ec.deleted_at IS NULL
        UNION SELECT ic.category_id, things.id FROM things
          CROSS JOIN item_entities link ON link.entity_id = things.id AND link.deleted_at IS NULL
          CROSS JOIN items note ON note.id = link.item_id AND note.deleted_at IS NULL
          CROSS JOIN item_categories ic ON ic.item_id = note.id AND ic.deleted_at IS NULL
        UNION SELECT fendle.parent_id, held.thingId FROM held
          CROSS JOIN categories fendle ON fendle.id = held.fendleId AND fendle.deleted_at IS NULL
          WHERE fendle.parent_id IS NOT NULL)
    SELECT fendleId AS id, count(*) AS count FROM held GROUP BY fendleId`,
  )
}
