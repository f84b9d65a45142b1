import { normalizeThingName } from '@fendles/core/ids/textFolding'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import type { LibraryReader } from '../database/port'
import { bestNamed, findThings } from './findThings'
import type { SqlPiece } from './noteSets'
import type { HitList, LibrarySearch, PersonHit } from './searchAnswer'
import { nameContainsSql } from './thingSets'

/** Matches any part of a name: "mann" finds Hermann. */
export async function searchPeople(
  db: LibraryReader,
  question: SearchQuestion,
  wanted: LibrarySearch,
): Promise<HitList<PersonHit>> {
  const people = await findThings(db, question, {
    kind: 'person',
    matches: nameMatchesSql(wanted.query),
  })
  return bestNamed(
    people.map(({ id, name, noteCount }) => ({ id, name, noteCount })),
    wanted,
  )
}

function nameMatchesSql(query: SearchTerms): SqlPiece {
  const nameContains = nameContainsSql(query)
  if (query.terms.length === 0) return nameContains
  const containsTerms = query.terms.map(() => Sql`instr(entities.normalized_name, ?) > 0`)
  return {
    sql: Sql`(${nameContains.sql} OR ${joinSql(containsTerms, ' AND ')})`,
    params: [...nameContains.params, ...query.terms.map(normalizeThingName)],
  }
}
