import type { ThingKind } from '@fendles/core/things/thingKinds'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'
import { isLiveNoteSql, isTopLevelSql } from './noteConditions'

export type KindCount<Kind extends ThingKind> = {
  kind: Kind
  /** As many as a list of the notes with such a thing has. */
  noteCount: number
  /** When one of them last changed. */
  lastActivityAt: string
}

/** Those of the kinds that notes are about. */
export function kindCountsRead<Kind extends ThingKind>(
  kinds: readonly Kind[],
): Read<KindCount<Kind>> {
  // CROSS JOIN begins with the things, which are fewer than the notes.
  return makeRead(
    `SELECT e.kind, count(DISTINCT i.id) AS noteCount, max(i.updated_at) AS lastActivityAt
    FROM entities e
    CROSS JOIN item_entities ie ON ie.entity_id = e.id AND ie.deleted_at IS NULL
    CROSS JOIN items i ON i.id = ie.item_id AND ${isLiveNoteSql('i')} AND ${isTopLevelSql('i')}
    WHERE e.kind IN ${JSON_LIST_SQL} AND e.deleted_at IS NULL GROUP BY e.kind`,
    [JSON.stringify(kinds)],
  )
}
