import type { NoteId } from '@fendles/core/ids/recordId'
import { normalizeThingName } from '@fendles/core/ids/textFolding'
import { Sql } from '@fendles/core/schema/sql'
import { containsAllTerms } from '@fendles/core/search/evidence'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import type { LibraryReader } from '../database/port'
import { isLiveNoteSql } from '../reads/notes/noteConditions'
import { containsTermsSql } from './containsTerms'
import { bestNamed, type FoundThing, findThings } from './findThings'
import { noteCriteriaSql, type SqlPiece } from './noteFilters'
import type { HitList, LibrarySearch, PlaceHit } from './searchAnswer'
import { nameContainsSql } from './thingFilters'

/** Finds saved places by name and address, and places where notes were written. */
export async function searchPlaces(
  db: LibraryReader,
  question: SearchQuestion,
  wanted: LibrarySearch,
): Promise<HitList<PlaceHit>> {
  const { query } = wanted
  const [saved, placesInNotes] = await Promise.all([
    findThings(db, question, { kind: 'place', matches: mayMatchSql(wanted) }),
    placesOfNotes(db, question, wanted),
  ])
  const names = new Set(saved.map(({ name }) => normalizeThingName(name)))
  const matchesQuery = ({ name, address }: FoundThing) =>
    containsAllTerms(`${name} ${address ?? ''}`, query.terms)
  const places: PlaceHit[] = [
    ...saved.filter(matchesQuery).map(({ id, name, address, noteCount }) => ({
      kind: 'place' as const,
      placeId: id,
      name,
      address,
      noteCount,
    })),
    ...placesInNotes
      .filter(
        ({ name }) => !names.has(normalizeThingName(name)) && containsAllTerms(name, query.terms),
      )
      .map((place) => ({ kind: 'note' as const, ...place })),
  ]
  return bestNamed(places, wanted)
}

/**
 * Matches places by name, and also every place that has an address. There are only a few, so `searchPlaces` compares
 * the addresses itself.
 */
function mayMatchSql({ query }: LibrarySearch): SqlPiece {
  const { sql, params } = nameContainsSql(query)
  if (query.terms.length === 0) return { sql, params }
  return { sql: Sql`(${sql} OR entities.formatted_address IS NOT NULL)`, params }
}

type WrittenPlace = { name: string; noteId: NoteId; noteCount: number }

/** Places where notes were written, each with its newest note. */
async function placesOfNotes(
  db: LibraryReader,
  question: SearchQuestion,
  { query: { match, inside } }: LibrarySearch,
): Promise<WrittenPlace[]> {
  const criteria = noteCriteriaSql(question)
  // "{place_label} :" limits the search in the index to this column.
  const containsTerms = containsTermsSql(
    { match: match && `{place_label} : (${match})`, inside },
    { index: Sql`items_fts`, table: Sql`i`, text: Sql`i.place_label` },
  )
  return db.getAll(
    Sql`SELECT i.place_label AS name, i.id AS noteId, count(*) AS noteCount, max(i.created_at)
    FROM items i WHERE ${containsTerms.sql} AND ${isLiveNoteSql(Sql`i`)}
      ${criteria.sql === '' ? Sql`` : Sql`AND ${criteria.sql}`}
    GROUP BY i.place_label`,
    [...containsTerms.params, ...criteria.params],
  )
}
