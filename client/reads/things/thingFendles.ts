import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { compareNames } from '@fendles/core/values/compareNames'
import type { FendleTreeRow } from '../fendles/fendleTree'
import { isInboxSql } from '../fendles/isInboxSql'

export type ThingFendle = {
  fendleId: FendleId
  /** The note through which the thing is on the fendle; null if the thing itself was filed there. */
  fromNoteId: NoteId | null
}

/**
 * A JSON list of `ThingFendle`: first the fendles that the thing was filed on, then the fendles of its notes, most
 * notes first and the Inbox last. If several of its notes are on the same fendle, `fromNoteId` is the oldest.
 */
export function thingFendlesSql(thing: Sql): Sql {
  const fromFilings = Sql`FROM entity_categories WHERE entity_id = ${thing}.id AND deleted_at IS NULL`
  return Sql`(SELECT json_group_array(json_object('fendleId', fendleId, 'fromNoteId', fromNoteId)) FROM (
    SELECT category_id AS fendleId, NULL AS fromNoteId ${fromFilings}
    UNION ALL
    SELECT fendleId, noteId FROM (
      SELECT ic.category_id AS fendleId, i.id AS noteId, min(i.created_at)
      FROM item_entities link CROSS JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
        CROSS JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL
      WHERE link.entity_id = ${thing}.id AND link.deleted_at IS NULL
        AND ic.category_id NOT IN (SELECT category_id ${fromFilings})
      GROUP BY ic.category_id ORDER BY ic.category_id IN (
        SELECT c.id FROM categories c WHERE ${isInboxSql(Sql`c`)}), count(*) DESC, min(i.created_at))))`
}

/** Parents come before their children. Leaves out fendles that aren't in the tree. */
export function inTreeOrder(
  fendles: readonly ThingFendle[],
  { byId }: FendleTree<FendleTreeRow>,
): ThingFendle[] {
  const placed = fendles
    .filter(({ fendleId }) => byId.has(fendleId))
    .map((fendle) => ({
      fendle,
      path: pathToFendle(byId, fendle.fendleId).flatMap(({ id }) => byId.get(id) ?? []),
    }))
  return placed.sort((a, b) => comparePaths(a.path, b.path)).map(({ fendle }) => fendle)
}

function comparePaths(a: readonly FendleTreeRow[], b: readonly FendleTreeRow[]): number {
  for (const [depth, fendle] of a.entries()) {
    const other = b[depth]
    if (!other) return 1
    if (fendle.id === other.id) continue
    return fendle.sortOrder - other.sortOrder || compareNames(fendle.name, other.name)
  }
  return a.length - b.length
}
