import { joinSql, Sql } from '@fendles/core/schema/sql'
import { containsAllTerms } from '@fendles/core/search/evidence'
import { ARCHIVED_NOTES_SQL } from '@fendles/core/search/noteFilter'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import { visibleNoteText } from '@fendles/core/search/visibleNoteText'
import type { LibraryReader } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { containsTextSql } from '../reads/notes/noteConditions'
import { findHiddenMatches } from '../reads/notes/notesToLink'
import { isSearchedNoteSql, jsonListSql, type SqlPiece } from './noteFilters'
import type { LibrarySearch } from './searchAnswer'

type WrittenNotes = {
  /** Selects the row ids of all matching notes as `note`. */
  all: SqlPiece
  total: number
  archived: number
  /** An expression for a JSON list with the row ids of the notes to show, in order. */
  bestMatches: SqlPiece
}

/** Finds notes whose own text contains all search terms. */
export function writtenNotes(
  db: LibraryReader,
  question: SearchQuestion,
  wanted: LibrarySearch,
): Promise<WrittenNotes> {
  const { match } = wanted.query
  return match === null
    ? searchWithoutIndex(db, question, wanted)
    : searchWithIndex(db, question, { ...wanted, match })
}

async function searchWithoutIndex(
  db: LibraryReader,
  question: SearchQuestion,
  { query: { inside }, limit }: LibrarySearch,
): Promise<WrittenNotes> {
  const contains = inside.map((text) => containsTextSql(Sql`i`, text))
  const hiddenMatches = await Promise.all(inside.map((text) => findHiddenMatches(db, text)))
  const isSearched = isSearchedNoteSql(Sql`i.rowid`, question)
  const conditions = contains.map(({ sql }) => sql)
  const containsAll = joinSql(conditions, ' AND ')
  const all = {
    sql: Sql`SELECT i.rowid AS note, i.created_at AS createdAt FROM items i
      WHERE i.deleted_at IS NULL AND ${containsAll} AND i.id NOT IN ${JSON_LIST_SQL}
        AND ${isSearched.sql}`,
    params: [
      ...contains.flatMap(({ params }) => params),
      JSON.stringify(hiddenMatches.flat()),
      ...isSearched.params,
    ],
  }
  const notes = await db.getAll<{ note: number; isArchived: number }>(
    Sql`SELECT note, note IN (${ARCHIVED_NOTES_SQL}) AS isArchived FROM (${all.sql})
    ORDER BY createdAt DESC, note DESC`,
    all.params,
  )
  const listed = notes.filter(({ isArchived }) => question.includeArchived || !isArchived)
  return {
    all,
    total: notes.length,
    archived: notes.filter(({ isArchived }) => isArchived).length,
    bestMatches: jsonListSql(listed.slice(0, limit).map(({ note }) => note)),
  }
}

/**
 * If more notes match than this, they aren't ranked, and names aren't searched. That usually means a very short term, such
 * as a single letter, where neither helps.
 */
export const MAX_RANKED_NOTES = 5000

/** For titles with all words of a search. If one is as long as the typed text, it contains nothing else. */
const IS_WHOLE_TITLE_SQL = Sql`(SELECT length(i.title) = length(?) FROM items i
  WHERE i.rowid = items_fts.rowid)`

/**
 * Sorts notes by how exactly they match: the title as typed, the phrase, whole words, then beginnings of words. Among
 * equal matches, those in titles come first.
 */
async function searchWithIndex(
  db: LibraryReader,
  question: SearchQuestion,
  { query: { inside, terms, phrase }, match, limit, signal }: LibrarySearch & { match: string },
): Promise<WrittenNotes> {
  // Without the "+", SQLite could go through a set of notes and query the full-text index for each, which is slow.
  const note = Sql`+items_fts.rowid`
  const isArchived = Sql`${note} IN (${ARCHIVED_NOTES_SQL})`
  const isSearched = isSearchedNoteSql(note, question)
  const contains = inside.map((text) => containsTextSql(Sql`i`, text))
  const containsAll = joinSql(
    [Sql`i.rowid = items_fts.rowid`, ...contains.map(({ sql }) => sql)],
    ' AND ',
  )
  const notesContaining = (words: string, without: readonly number[]): SqlPiece => ({
    sql: Sql`FROM items_fts WHERE items_fts MATCH ? AND ${isSearched.sql}
      AND ${note} NOT IN ${JSON_LIST_SQL}
      ${inside.length > 0 ? Sql`AND EXISTS (SELECT 1 FROM items i WHERE ${containsAll})` : Sql``}`,
    params: [
      words,
      ...isSearched.params,
      JSON.stringify(without),
      ...contains.flatMap(({ params }) => params),
    ],
  })
  async function countMatches(without: readonly number[]) {
    const { sql, params } = notesContaining(match, without)
    const counted = await db.get<{ total: number; archived: number }>(
      Sql`SELECT count(*) AS total, total(${isArchived}) AS archived ${sql}`,
      params,
    )
    return counted ?? { total: 0, archived: 0 }
  }

  // Hidden matches are rare, so count without waiting for them.
  const [hiddenMatches, countWithHidden] = await Promise.all([
    notesWithHiddenMatches(db, match, terms),
    countMatches([]),
  ])
  signal?.throwIfAborted()
  const { total, archived } =
    hiddenMatches.length === 0 ? countWithHidden : await countMatches(hiddenMatches)

  const isListed = question.includeArchived ? Sql`` : Sql`AND NOT ${isArchived}`
  const order = Sql`${total > MAX_RANKED_NOTES ? Sql`` : Sql`bm25(items_fts),`} items_fts.rowid DESC`
  const all = notesContaining(match, hiddenMatches)
  // In a search of the index, `"word"*` also finds longer words.
  const wholeWords = match.replaceAll('"*', '"')
  const ranks = (phrase ? [phrase, wholeWords, match] : [wholeWords, match]).flatMap((words) => [
    `({title} : (${words}))`,
    `(${words})`,
  ])
  const ranked = ranks.map((words, index) => {
    const { sql, params } = notesContaining(words, hiddenMatches)
    const above = ranks.slice(0, index).join(' OR ')
    const isRankedAbove = Sql`${note} IN (SELECT rowid FROM items_fts WHERE items_fts MATCH ?)`
    const isNew = above ? Sql`AND NOT ${isRankedAbove}` : Sql``
    return {
      sql: Sql`SELECT * FROM (SELECT items_fts.rowid AS note ${sql} ${isListed} ${isNew}
        ORDER BY ${index === 0 ? Sql`${IS_WHOLE_TITLE_SQL} DESC,` : Sql``} ${order} LIMIT ?)`,
      params: [
        ...params,
        ...(above ? [above] : []),
        ...(index === 0 ? [question.text.trim()] : []),
        limit,
      ],
    }
  })
  return {
    all: { sql: Sql`SELECT items_fts.rowid AS note ${all.sql}`, params: all.params },
    total,
    archived,
    // SQLite only runs a part if those before it find too few notes.
    bestMatches: {
      sql: Sql`(SELECT json_group_array(note) FROM (
        ${joinSql(
          ranked.map(({ sql }) => sql),
          ' UNION ALL ',
        )} LIMIT ?))`,
      params: [...ranked.flatMap(({ params }) => params), limit],
    },
  }
}

// The index also contains text that isn't visible in notes: words of internal addresses, ids and character codes. If a
// search term could match such text, the notes found are checked for the term in their visible text.

const WORDS_OF_ADDRESS = ['fendles', 'attachment', 'note']
const PART_OF_ID = /^[\da-f]{1,12}$/
const PART_OF_CHARACTER_CODE = /^\d+$/

function mayBeHidden(term: string): boolean {
  return PART_OF_ID.test(term) || WORDS_OF_ADDRESS.some((word) => word.startsWith(term))
}

/** Notes that contain some of the terms only in text that isn't visible. */
async function notesWithHiddenMatches(
  db: LibraryReader,
  match: string,
  terms: readonly string[],
): Promise<number[]> {
  const doubtfulTerms = terms.filter(mayBeHidden)
  if (doubtfulTerms.length === 0) return []
  const mayBeCode = doubtfulTerms.some((term) => PART_OF_CHARACTER_CODE.test(term))
  const candidates = await db.getAll<{ note: number; texts: string }>(
    Sql`SELECT i.rowid AS note, ifnull(i.title, '') || char(10) || ifnull(i.place_label, '')
      || char(10) || i.content AS texts
    FROM items_fts CROSS JOIN items i ON i.rowid = items_fts.rowid
    WHERE items_fts MATCH ? AND (instr(i.content, '&#') > 0 OR instr(i.content, 'fendles://') > 0)`,
    // The index finds the notes with an address much faster than a look at their texts.
    [mayBeCode ? match : `(${match}) AND "fendles"`],
  )
  return candidates
    .filter(({ texts }) => !containsAllTerms(visibleNoteText(texts), doubtfulTerms))
    .map(({ note }) => note)
}
