import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import type { LibraryReader } from '../database/port'
import { bestNamed, findThings } from './findThings'
import type { HitList, PersonHit, Wanted } from './searchAnswer'
import { nameSaysSql } from './thingSets'

export async function searchPeople(
  db: LibraryReader,
  question: SearchQuestion,
  wanted: Wanted,
): Promise<HitList<PersonHit>> {
  const people = await findThings(db, question, { kind: 'person', says: nameSaysSql(wanted.query) })
  return bestNamed(
    people.map(({ id, name, noteCount }) => ({ id, name, noteCount })),
    wanted,
  )
}
