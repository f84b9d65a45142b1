import { normalizeThingName } from '@fendles/core/ids/textFolding'
import { holdsAllTerms } from '@fendles/core/search/evidence'
import { foldLetters } from '@fendles/core/search/foldLetters'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import { compareTexts } from '@fendles/core/values/compareTexts'
import type { LibraryReader } from '../database/port'
import { liveNote, topLevel } from '../reads/noteConditions'
import { noteCriteria, type SqlPiece } from './noteSets'
import { saysWords } from './saysWords'
import type { HitList, PersonHit, PlaceHit } from './searchAnswer'
import type { Wanted } from './searchNotes'
import { nameSays, thingInScope } from './thingSets'

type NamedThing = { id: string; name: string; address: string | null; noteCount: number }

export async function searchPeople(
  db: LibraryReader,
  question: SearchQuestion,
  wanted: Wanted,
): Promise<HitList<PersonHit>> {
  const people = await thingsSaying(db, question, { kind: 'person', says: nameSays(wanted.words) })
  return bestNamed(
    people.map(({ id, name, noteCount }) => ({ id, name, noteCount })),
    wanted,
  )
}

/** Saved places by name and address, and the places where notes were written. */
export async function searchPlaces(
  db: LibraryReader,
  question: SearchQuestion,
  wanted: Wanted,
): Promise<HitList<PlaceHit>> {
  const { words } = wanted
  const [saved, written] = await Promise.all([
    thingsSaying(db, question, { kind: 'place', says: nameOrAddressSays(wanted) }),
    placesOfNotes(db, question, wanted),
  ])
  const names = new Set(saved.map(({ name }) => normalizeThingName(name)))
  const isSaid = ({ name, address }: NamedThing) =>
    holdsAllTerms(`${name} ${address ?? ''}`, words.terms)
  const places: PlaceHit[] = [
    ...saved.filter(isSaid).map(({ id, name, address, noteCount }) => ({
      ...{ kind: 'place' as const, placeId: id, name, address, noteCount },
    })),
    ...written
      .filter(
        ({ name }) => !names.has(normalizeThingName(name)) && holdsAllTerms(name, words.terms),
      )
      .map((place) => ({ kind: 'note' as const, ...place })),
  ]
  return bestNamed(places, wanted)
}

type Things = { kind: 'person' | 'place'; says: SqlPiece }

function thingsSaying(
  db: LibraryReader,
  question: SearchQuestion,
  { kind, says }: Things,
): Promise<NamedThing[]> {
  const scope = thingInScope(question)
  const criteria = noteCriteria({ ...question, fendleId: undefined })
  const notes = `SELECT count(*) FROM item_entities link JOIN items i ON i.id = link.item_id
    WHERE link.entity_id = entities.id AND link.deleted_at IS NULL AND i.deleted_at IS NULL AND ${topLevel('i')}`
  const hasWanted = `AND (${notes} AND ${criteria.sql}) > 0`
  return db.getAll(
    `SELECT id, name, formatted_address AS address, (${notes}) AS noteCount FROM entities
    WHERE ${says.sql} AND kind = ? AND deleted_at IS NULL AND ${scope.sql}
      ${criteria.sql === '' ? '' : hasWanted}`,
    [...says.params, kind, ...scope.params, ...criteria.params],
  )
}

/** Few things are places, so all that have an address are read and looked at here. */
function nameOrAddressSays({ words }: Wanted): SqlPiece {
  const { sql, params } = nameSays(words)
  if (words.terms.length === 0) return { sql, params }
  return { sql: `(${sql} OR entities.formatted_address IS NOT NULL)`, params }
}

type WrittenPlace = { name: string; noteId: string; noteCount: number }

/** The newest note of each place. */
async function placesOfNotes(
  db: LibraryReader,
  question: SearchQuestion,
  { words: { match, inside } }: Wanted,
): Promise<WrittenPlace[]> {
  const criteria = noteCriteria(question)
  const says = saysWords(
    { match: match && `{place_label} : (${match})`, inside },
    { index: 'items_fts', table: 'i', column: 'place_label' },
  )
  return db.getAll(
    `SELECT i.place_label AS name, i.id AS noteId, count(*) AS noteCount, max(i.created_at)
    FROM items i WHERE ${says.sql} AND ${liveNote('i')}
      ${criteria.sql === '' ? '' : `AND ${criteria.sql}`}
    GROUP BY i.place_label`,
    [...says.params, ...criteria.params],
  )
}

/** Names that begin with the query come first. */
function bestNamed<Hit extends { name: string; noteCount: number }>(
  hits: Hit[],
  { words, limit }: Wanted,
): HitList<Hit> {
  const [first = ''] = words.terms
  const rank = (hit: Hit) => (foldLetters(hit.name).startsWith(first) ? 0 : 1)
  const sorted = hits.toSorted(
    (a, b) => rank(a) - rank(b) || b.noteCount - a.noteCount || compareTexts(a.name, b.name),
  )
  return { rows: sorted.slice(0, limit), total: hits.length }
}
