import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'
import { LISTED_THING_SQL } from './thingsOfKind'

type KindCount<Kind extends string> = {
  kind: Kind
  count: number
  lastActivityAt: string
}

/** Leaves out kinds without any things. */
export function kindCountsRead<Kind extends ThingKind>(
  kinds: readonly Kind[],
): Read<KindCount<Kind>> {
  return makeRead(
    Sql`${SELECT_COUNTS_SQL} WHERE entities.kind IN ${JSON_LIST_SQL} AND ${LISTED_THING_SQL}
    GROUP BY entities.kind`,
    [JSON.stringify(kinds)],
  )
}

/** Includes things in nested fendles, and things that notes in these fendles mention. */
export function kindCountsInFendleRead<Kind extends ThingKind>(
  kinds: readonly Kind[],
  fendleId: FendleId,
): Read<KindCount<Kind>> {
  return makeRead(
    Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL},
      contained(id) AS (SELECT ec.entity_id FROM inside
          CROSS JOIN entity_categories ec ON ec.category_id = inside.id AND ec.deleted_at IS NULL
        UNION SELECT link.entity_id FROM inside
          CROSS JOIN item_categories ic ON ic.category_id = inside.id AND ic.deleted_at IS NULL
          CROSS JOIN items note ON note.id = ic.item_id AND note.deleted_at IS NULL
          CROSS JOIN item_entities link ON link.item_id = note.id AND link.deleted_at IS NULL)
    ${SELECT_COUNTS_SQL} WHERE entities.id IN contained AND +entities.kind IN ${JSON_LIST_SQL}
      AND ${LISTED_THING_SQL} GROUP BY entities.kind`,
    [fendleId, JSON.stringify(kinds)],
  )
}

const SELECT_COUNTS_SQL = Sql`SELECT entities.kind, count(*) AS count,
  max(entities.updated_at) AS lastActivityAt FROM entities`
