import { readWhitespaceReferences } from '@fendles/core/note-text/reading/whiteSpaceReferences'
import { holdsAllTerms } from '@fendles/core/search/evidence'
import type { SearchFilter, SearchQuestion } from '@fendles/core/search/searchQuestion'
import type { SearchWords } from '@fendles/core/search/searchWords'
import type { LibraryReader } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { holdsText } from '../reads/noteConditions'
import { notesWithoutQuery } from '../reads/notesToLink'
import { noteHitsOfRows } from './noteHits'
import { ARCHIVED_NOTES, type SqlPiece, searchedNote } from './noteSets'
import type { HitList, NoteHit } from './searchAnswer'
import { spokenHits, spokenNotes } from './spokenNotes'

type FoundNotes = { notes: HitList<NoteHit>; archived: number }

export type Wanted = { words: SearchWords; limit: number }

/** The notes that say all the words, the best first, then those in whose recordings they are said. */
export async function searchNotes(
  db: LibraryReader,
  question: SearchQuestion,
  { words, limit }: Wanted,
): Promise<FoundNotes> {
  const matches = await matchingNotes(db, words, question)
  const isShown = question.includeArchived ? '1' : 'NOT isArchived'
  const [written, spoken] = await Promise.all([
    db.get<{ total: number; archived: number; page: string }>(
      `WITH found AS MATERIALIZED (${matches.sql})
      SELECT count(*) FILTER (WHERE ${isShown}) AS total, total(isArchived) AS archived,
        (SELECT json_group_array(note) FROM (
          SELECT note FROM found WHERE ${isShown} ORDER BY isNamed DESC, score, note DESC LIMIT ?)) AS page
      FROM found`,
      [...matches.params, limit],
    ),
    spokenNotes(db, question, { words, written: matches }),
  ])
  const { total = 0, archived = 0, page = '[]' } = written ?? {}
  const hits = await noteHitsOfRows(db, page, words.terms)
  const shown = spoken.filter(({ isArchived }) => question.includeArchived || !isArchived)
  const said = await spokenHits(db, shown.slice(0, limit - hits.length), words.terms)
  return {
    notes: { rows: [...hits, ...said], total: total + shown.length },
    archived: question.includeArchived ? 0 : archived + spoken.length - shown.length,
  }
}

/**
 * Selects the notes that say all the words, by row id. Who types what a note is called wants that
 * note first; the others come by their score, the least first.
 */
async function matchingNotes(
  db: LibraryReader,
  { match, inside, terms }: SearchWords,
  filter: SearchFilter,
): Promise<SqlPiece> {
  const holds = inside.map((text) => holdsText('i', text))
  const holdsAll = ['i.deleted_at IS NULL', ...holds.map(({ sql }) => sql)].join(' AND ')
  const holdsParams = holds.flatMap(({ params }) => params)
  const isArchived = (note: string) => `${note} IN (${ARCHIVED_NOTES}) AS isArchived`
  if (match === null) {
    const unseen = await Promise.all(inside.map((text) => notesWithoutQuery(db, text)))
    const isSearched = searchedNote('i.rowid', filter)
    return {
      sql: `SELECT i.rowid AS note, 0 AS isNamed, -julianday(i.created_at) AS score,
          ${isArchived('i.rowid')}
        FROM items i WHERE ${holdsAll} AND i.id NOT IN ${JSON_LIST_SQL} AND ${isSearched.sql}`,
      params: [...holdsParams, JSON.stringify(unseen.flat()), ...isSearched.params],
    }
  }
  const unseen = await notesWithWordsUnseen(db, match, terms)
  // With a bare row id, SQLite would ask the index anew for each note of a set.
  const note = '+items_fts.rowid'
  const isSearched = searchedNote(note, filter)
  const isInside = `AND ${note} IN (SELECT i.rowid FROM items i WHERE ${holdsAll})`
  return {
    sql: `SELECT items_fts.rowid AS note, ${isArchived(note)},
        ${note} IN (SELECT rowid FROM items_fts WHERE items_fts MATCH ?) AS isNamed,
        ${(await isRanked(db, match)) ? 'bm25(items_fts)' : '0'} AS score
      FROM items_fts WHERE items_fts MATCH ? AND ${isSearched.sql}
        AND ${note} NOT IN ${JSON_LIST_SQL} ${inside.length > 0 ? isInside : ''}`,
    params: [
      ...[`{title} : (${match})`, match],
      ...[...isSearched.params, JSON.stringify(unseen), ...holdsParams],
    ],
  }
}

/** What more notes say, such as the first letter of a word, tells none of them from the others. */
const MOST_RANKED = 5000

async function isRanked(db: LibraryReader, match: string): Promise<boolean> {
  const found = await db.get<{ count: number }>(
    `SELECT count(*) AS count FROM (
      SELECT 1 FROM items_fts WHERE items_fts MATCH ? LIMIT ${MOST_RANKED + 1})`,
    [match],
  )
  return found !== null && found.count <= MOST_RANKED
}

/** White space can be stored as "&#32;" or "&#9;", in which the index sees the words 32 and 9. */
const REFERENCE_TERM = /^(?:3|32|9)$/

async function notesWithWordsUnseen(
  db: LibraryReader,
  match: string,
  terms: readonly string[],
): Promise<number[]> {
  const unsure = terms.filter((term) => REFERENCE_TERM.test(term))
  if (unsure.length === 0) return []
  const holders = await db.getAll<{ note: number; texts: string }>(
    `SELECT i.rowid AS note, ifnull(i.title, '') || char(10) || ifnull(i.place_label, '')
      || char(10) || i.content AS texts
    FROM items_fts CROSS JOIN items i ON i.rowid = items_fts.rowid
    WHERE items_fts MATCH ? AND instr(i.content, '&#') > 0`,
    [match],
  )
  return holders
    .filter(({ texts }) => !holdsAllTerms(readWhitespaceReferences(texts), unsure))
    .map(({ note }) => note)
}
