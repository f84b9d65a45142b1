import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { foldForMatch } from '@fendles/core/ids/textFolding'
import {
  displayTitleOf,
  resolveDisplayTitle,
  UNTITLED,
} from '@fendles/core/note-titles/displayTitle'
import { Sql } from '@fendles/core/schema/sql'
import {
  containsAllTerms,
  type Evidence,
  evidenceIn,
  matchesIn,
  wordsOfLine,
} from '@fendles/core/search/evidence'
import { foundTitle } from '@fendles/core/search/foundFile'
import { namesOnNoteSql } from '@fendles/core/search/namesOnNotes'
import { ARCHIVED_NOTES_SQL } from '@fendles/core/search/noteFilter'
import type { SearchFilter, SearchQuestion } from '@fendles/core/search/searchQuestion'
import { searchTerms } from '@fendles/core/search/searchTerms'
import { visibleNoteText } from '@fendles/core/search/visibleNoteText'
import { hasOpenTaskSql, typedTaskSql } from '@fendles/core/tasks/taskConditions'
import { cutTaskName } from '@fendles/core/tasks/taskName'
import type { SearchHit } from '@fendles/core/wire/search'
import type { LibraryReader } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { firstFendleSql, type NamedNote, namingColumnsSql } from '../reads/notes/noteColumns'
import { noteCriteriaSql, type SqlPiece } from './noteFilters'
import type { NoteHit } from './searchAnswer'

type NoteRow = NamedNote & {
  id: NoteId
  placeLabel: string | null
  status: string
  createdAt: string
  hasOpenTask: number
  fendleId: FendleId | null
  /** A line for each thing and page on the note. */
  names: string | null
}

const NOTE_COLUMNS_SQL = Sql`i.id, ${namingColumnsSql(Sql`i`, null)}, i.place_label AS placeLabel,
  i.status, i.created_at AS createdAt, ${hasOpenTaskSql(Sql`i`)} AS hasOpenTask,
  ${firstFendleSql(Sql`i`)} AS fendleId,
  (SELECT group_concat(names, char(10)) FROM (${namesOnNoteSql(Sql`i.id`)})) AS names`

/** `rowids` is an expression for a JSON list of row ids. Keeps their order. */
export async function noteHitsOfRows(
  db: LibraryReader,
  rowids: SqlPiece,
  terms: readonly string[],
): Promise<NoteHit[]> {
  const rows = await db.getAll<NoteRow>(
    Sql`SELECT ${NOTE_COLUMNS_SQL}
    FROM json_each(${rowids.sql}) page CROSS JOIN items i ON i.rowid = page.value
    ORDER BY page.key`,
    rowids.params,
  )
  return rows.map((row) => noteHit(row, terms))
}

/**
 * Converts notes that the server found by meaning into hits. Leaves out notes that `searchHere` finds by their words,
 * that don't pass the filter, or that no longer contain the passage they were found for.
 */
export async function relatedNoteHits(
  db: LibraryReader,
  hits: readonly SearchHit[],
  { text, ...filter }: SearchQuestion,
): Promise<NoteHit[]> {
  if (hits.length === 0) return []
  const terms = searchTerms(text)
  const ids = JSON.stringify(hits.map(({ id }) => id))
  const criteria = noteCriteriaSql(filter)
  const rows = await db.getAll<RelatedRow>(
    Sql`SELECT ${NOTE_COLUMNS_SQL}, ${typedTaskSql(Sql`i`)} AS isTask, (i.deleted_at IS NULL
        ${filter.includeArchived ? Sql`` : Sql`AND i.rowid NOT IN (${ARCHIVED_NOTES_SQL})`}
        ${criteria.sql === '' ? Sql`` : Sql`AND ${criteria.sql}`}) AS isWanted
    FROM items i WHERE i.id IN ${JSON_LIST_SQL}`,
    [...criteria.params, ids],
  )
  const rowsById = new Map(rows.map((row) => [row.id, row]))
  return hits.flatMap((hit) => {
    const row = rowsById.get(hit.id)
    if (!row) return unknownNote(hit)
    if (!row.isWanted || containsTerms(row, terms) || !stillContains(row, hit)) return []
    const note = noteHit(row, [])
    if (isBeginning(hit, note.title)) return note
    return { ...note, title: foundTitle(row, hit.file), ...evidenceOf(hit) }
  })
}

type RelatedRow = NoteRow & { isWanted: number; isTask: number }

/** If a note is nothing but a task, `searchHere` only looks in the task's name, which can be shorter than the note. */
function containsTerms(
  { isTask, title, placeLabel, content, names }: RelatedRow,
  terms: readonly string[],
): boolean {
  const text = isTask ? cutTaskName(content) : [title, placeLabel, content].join('\n')
  const texts = [visibleNoteText(text), ...(names?.split('\n') ?? [])]
  return terms.length > 0 && texts.some((searched) => containsAllTerms(searched, terms))
}

/** The search shows these notes before anything is typed. */
export async function recentNoteHits(
  db: LibraryReader,
  filter: SearchFilter,
  limit: number,
): Promise<NoteHit[]> {
  const criteria = noteCriteriaSql(filter)
  const rows = await db.getAll<NoteRow>(
    Sql`SELECT ${NOTE_COLUMNS_SQL} FROM items i
    WHERE i.deleted_at IS NULL
      ${filter.includeArchived ? Sql`` : Sql`AND i.rowid NOT IN (${ARCHIVED_NOTES_SQL})`}
      ${criteria.sql === '' ? Sql`` : Sql`AND ${criteria.sql}`}
    ORDER BY i.created_at DESC, i.id LIMIT ?`,
    [...criteria.params, limit],
  )
  return rows.map((row) => noteHit(row, []))
}

function noteHit(row: NoteRow, terms: readonly string[]): NoteHit {
  const { id, placeLabel, status, createdAt, fendleId } = row
  const title = displayTitleOf(row)
  const titleHighlights = matchesIn(title, terms)
  const beginning = () => ({
    snippet: resolveDisplayTitle(row).secondary ?? '',
    highlights: [],
  })
  const found = whereFound(row, { title, terms })
  const matchedIn = found?.matchedIn ?? (titleHighlights.length > 0 ? 'title' : 'unshown')
  return {
    id,
    title,
    titleHighlights,
    ...(found?.evidence ?? beginning()),
    matchedIn,
    placeLabel,
    status,
    createdAt,
    hasOpenTask: row.hasOpenTask === 1,
    fendleId,
  }
}

type Found = { matchedIn: 'content' | 'place' | 'subject'; evidence: Evidence }

function whereFound(
  { content, placeLabel, names }: NoteRow,
  { title, terms }: { title: string; terms: readonly string[] },
): Found | null {
  // The title is already shown above, so don't quote the line it comes from.
  const inContent = evidenceIn(content, (line) => matchesIn(line, terms), { without: title })
  if (inContent) return { matchedIn: 'content', evidence: inContent }
  if (matchesIn(title, terms).length > 0) return null
  const inPlace = matchesIn(placeLabel ?? '', terms)
  if (inPlace.length > 0) {
    return { matchedIn: 'place', evidence: { snippet: placeLabel ?? '', highlights: inPlace } }
  }
  const inNames = evidenceIn(names ?? '', (line) => matchesIn(line, terms))
  return inNames && { matchedIn: 'subject', evidence: inNames }
}

/** Whether the passage is the beginning of the text, which the title already shows. */
function isBeginning({ snippet, highlights, matchedIn }: SearchHit, title: string): boolean {
  if (matchedIn !== 'content' || highlights.length > 0) return false
  const words = snippet.replace(/…$/, '')
  const name = title.replace(/…$/, '')
  return name.startsWith(words) || words.startsWith(name)
}

function evidenceOf(hit: SearchHit) {
  const { snippet, highlights, matchedIn, sourceLocator, file, hasAllWords } = hit
  return { snippet, highlights, matchedIn, sourceLocator, file, hasAllWords }
}

/** A note that hasn't been downloaded to this device yet. */
function unknownNote(hit: SearchHit): NoteHit {
  const { id, title, placeLabel, status, createdAt } = hit
  return {
    id,
    title: title ?? UNTITLED,
    titleHighlights: [],
    placeLabel,
    status,
    createdAt,
    hasOpenTask: false,
    fendleId: null,
    ...evidenceOf(hit),
  }
}

const LOCAL_TEXTS = new Set(['content', 'title', 'place'])

/** Always true for passages that aren't from the note itself, such as those from a file. */
function stillContains({ title, content, placeLabel }: NoteRow, hit: SearchHit): boolean {
  if (!LOCAL_TEXTS.has(hit.matchedIn)) return true
  const quote = foldForMatch(hit.snippet)
  const says = (text: string) => foldForMatch(text).includes(quote)
  // Snippets contain no Markdown, except some from older servers.
  return [title, content, placeLabel].some(
    (text) => text !== null && (says(text) || says(text.split('\n').map(wordsOfLine).join('\n'))),
  )
}
