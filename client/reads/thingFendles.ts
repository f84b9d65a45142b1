import { walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { compareNames } from '@fendles/core/values/compareNames'
import type { FendleTreeRow } from './fendleReads'
import { makeRead, type Read } from './makeRead'

/** A fendle that a thing is on. */
export type ThingFendle = {
  fendleId: FendleId
  /** The note that brought it there; null for a fendle on which the thing itself was filed. */
  fromNoteId: NoteId | null
}

/** Its own fendles and those of its notes, each once. Of several notes, the oldest counts. */
export function thingFendlesRead(thingId: ThingId): Read<ThingFendle> {
  return makeRead(
    `SELECT category_id AS fendleId, NULL AS fromNoteId FROM entity_categories
    WHERE entity_id = ?1 AND deleted_at IS NULL
    UNION ALL
    SELECT fendleId, noteId FROM (
      SELECT ic.category_id AS fendleId, i.id AS noteId, min(i.created_at)
      FROM item_entities link CROSS JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
        CROSS JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL
      WHERE link.entity_id = ?1 AND link.deleted_at IS NULL AND ic.category_id NOT IN (
        SELECT category_id FROM entity_categories WHERE entity_id = ?1 AND deleted_at IS NULL)
      GROUP BY ic.category_id)`,
    [thingId],
  )
}

/** Those that are there, as the tree orders them: each branch together, from its top down. */
export function inTreeOrder(
  fendles: readonly ThingFendle[],
  { byId }: FendleTree<FendleTreeRow>,
): ThingFendle[] {
  const placed = fendles
    .filter(({ fendleId }) => byId.has(fendleId))
    .map((fendle) => ({
      fendle,
      path: walkBreadcrumb(byId, fendle.fendleId).flatMap(({ id }) => byId.get(id) ?? []),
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

type PlaceFiling = { thingId: ThingId; fendleId: FendleId }

export type PlaceSources = { direct: string[]; fromNotes: string[] }

/** For many places at once. Each of `placeIds` has an entry, on a fendle or not. */
export function placeFendleSources(
  direct: readonly PlaceFiling[],
  fromNotes: readonly PlaceFiling[],
  placeIds: readonly string[] = [],
): Map<string, PlaceSources> {
  const sources = new Map<string, PlaceSources>()
  function sourcesOf(placeId: string): PlaceSources {
    const known = sources.get(placeId) ?? { direct: [], fromNotes: [] }
    sources.set(placeId, known)
    return known
  }
  for (const id of placeIds) sourcesOf(id)
  for (const { thingId, fendleId } of direct) sourcesOf(thingId).direct.push(fendleId)
  for (const { thingId, fendleId } of fromNotes) sourcesOf(thingId).fromNotes.push(fendleId)
  return sources
}
