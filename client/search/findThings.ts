import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { foldLetters } from '@fendles/core/search/foldLetters'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import { compareTexts } from '@fendles/core/values/compareTexts'
import type { LibraryReader } from '../database/port'
import { isTopLevelSql } from '../reads/notes/noteConditions'
import { noteCriteriaSql, type SqlPiece } from './noteFilters'
import type { HitList, LibrarySearch } from './searchAnswer'
import { isThingInScopeSql } from './thingFilters'

export type FoundThing = { id: ThingId; name: string; address: string | null; noteCount: number }

type Things = {
  kind: 'person' | 'place'
  /** The condition on `entities` that matches the search terms. */
  matches: SqlPiece
}

export function findThings(
  db: LibraryReader,
  question: SearchQuestion,
  { kind, matches }: Things,
): Promise<FoundThing[]> {
  const scope = isThingInScopeSql(question)
  // The thing itself has to be on the fendle (`scope`). Its notes can be elsewhere.
  const criteria = noteCriteriaSql({ ...question, fendleId: undefined })
  const noteCountSql = Sql`SELECT count(*) FROM item_entities link JOIN items i ON i.id = link.item_id
    WHERE link.entity_id = entities.id AND link.deleted_at IS NULL AND i.deleted_at IS NULL AND ${isTopLevelSql(Sql`i`)}`
  const hasMatchingNote = Sql`AND (${noteCountSql} AND ${criteria.sql}) > 0`
  return db.getAll(
    Sql`SELECT id, name, formatted_address AS address, (${noteCountSql}) AS noteCount FROM entities
    WHERE ${matches.sql} AND kind = ? AND deleted_at IS NULL AND ${scope.sql}
      ${criteria.sql === '' ? Sql`` : hasMatchingNote}`,
    [...matches.params, kind, ...scope.params, ...criteria.params],
  )
}

/** Sorts names that start with the first search term before the others. */
export function bestNamed<Hit extends { name: string; noteCount: number }>(
  hits: Hit[],
  { query, limit }: LibrarySearch,
): HitList<Hit> {
  const [first = ''] = query.terms
  const rank = (hit: Hit) => (foldLetters(hit.name).startsWith(first) ? 0 : 1)
  const sorted = hits.toSorted(
    (a, b) => rank(a) - rank(b) || b.noteCount - a.noteCount || compareTexts(a.name, b.name),
  )
  return { rows: sorted.slice(0, limit), total: hits.length }
}
