import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { Sql } from '@fendles/core/schema/sql'
import { couldMatchHiddenText, visibleNoteText } from '@fendles/core/search/visibleNoteText'
import { groupBy } from '@fendles/core/values/groupBy'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL, makeRead, type Read, readOnce } from '../makeRead'
import { firstFendleSql, type NamedNote, namingColumnsSql } from './noteColumns'
import {
  columnContainsSql,
  containsTextSql,
  foldContained,
  isNoTypedTaskSql,
} from './noteConditions'

export type NoteToLink = {
  id: NoteId
  title: string
  /** Only set if another of the notes has the same title. */
  fendleName?: string
}

type FoundNote = { id: NoteId; title: string | null; content: string }

/** How much of an untitled note is searched as its name. */
const MAX_NAME_LENGTH = 120

/** Notes with the query in their name come first, then the newest. */
export async function findNotesToLink(
  db: LibraryReader,
  query: string,
  limit = 25,
): Promise<NoteToLink[]> {
  const hiddenMatches = couldMatchHiddenText(query) ? await findHiddenMatches(db, query) : []
  const holds = containsTextSql(Sql`items`, query)
  const isNamed = columnContainsSql(
    Sql`coalesce(nullif(items.title, ''), substr(items.content, 1, ${MAX_NAME_LENGTH}))`,
    query,
  )
  const rows = await db.getAll<NamedNote & { id: NoteId; fendleName: string | null }>(
    Sql`SELECT items.id, ${namingColumnsSql(Sql`items`)},
      (SELECT name FROM categories WHERE id = ${firstFendleSql(Sql`items`)}) AS fendleName
    FROM items
    WHERE items.deleted_at IS NULL AND ${holds.sql}
      AND items.id NOT IN ${JSON_LIST_SQL} AND ${isNoTypedTaskSql(Sql`items`)}
    ORDER BY ${isNamed.sql} DESC, items.created_at DESC, items.id LIMIT ?`,
    [...holds.params, JSON.stringify(hiddenMatches), ...isNamed.params, limit],
  )
  const byTitle = groupBy(rows, displayTitleOf)
  return rows.map((note) => {
    const title = displayTitleOf(note)
    const isUnique = byTitle.get(title)?.length === 1
    return { id: note.id, title, fendleName: isUnique ? undefined : (note.fendleName ?? undefined) }
  })
}

/** Notes that contain the query only in text that isn't visible, such as internal addresses. */
export async function findHiddenMatches(db: LibraryReader, query: string): Promise<string[]> {
  const foldedQuery = foldContained(query)
  const holdsQuery = (text: string | null) =>
    foldContained(visibleNoteText(text ?? '')).includes(foldedQuery)
  const notes = await readOnce(db, notesWithHiddenTextRead(query))
  return notes
    .filter(({ title, content }) => !holdsQuery(title) && !holdsQuery(content))
    .map(({ id }) => id)
}

function notesWithHiddenTextRead(query: string): Read<FoundNote> {
  const holds = containsTextSql(Sql`items`, query)
  return makeRead(
    Sql`SELECT items.id, items.title, items.content FROM items
    WHERE items.deleted_at IS NULL AND ${holds.sql}
      AND (instr(items.content, '&#') > 0 OR instr(items.title, '&#') > 0
        OR instr(items.content, 'fendles://') > 0)`,
    holds.params,
  )
}
