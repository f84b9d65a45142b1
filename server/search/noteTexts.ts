import type { NoteId } from '@fendles/core/ids/recordId'
import type { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { namesOnNoteSql } from '@fendles/core/search/namesOnNotes'
import { SEARCH_NOTE_TYPES } from '@fendles/core/search/searchFilters'
import type { SearchHit } from '@fendles/core/wire/search'
import type { StoredFile, StoredFiles } from '../files/storedFiles'
import { type ReadText, readTexts } from '../sources/textsToKeep'
import type { AccountRows } from '../storage/accountRows'
import { withOwnThingsSql } from '../storage/ownTables'
import { prepared } from '../storage/prepared'

export type NoteText = {
  matchedIn: SearchHit['matchedIn']
  text: string
  /** The text and its origin, if it was read from a web page, file or recording. */
  held: ReadText | null
}

export function textsOfNote(
  rows: AccountRows,
  files: StoredFiles,
  note: StoredRow<typeof notes>,
): NoteText[] {
  const fields = { content: note.content, title: note.title, place: note.place_label }
  const attached = files.ofNote(rows.account, note.id)
  return [
    ...Object.entries(fields).map(([matchedIn, text]) => ({
      matchedIn,
      text: text ?? '',
      held: null,
    })),
    { matchedIn: 'subject', text: namesOn(rows, note.id), held: null },
    {
      matchedIn: 'file',
      text: attached.map(({ announced }) => announced?.filename ?? '').join('\n'),
      held: null,
    },
    { matchedIn: 'photo', text: descriptionsOf(rows, attached), held: null },
    ...readTexts(rows, files, note.id).map((held) => ({
      matchedIn: sourceOf(held),
      text: held.text,
      held,
    })),
  ]
}

/** The first to be searched if a note has too much text, so that one long file never hides all others. */
export function shortestFirst(texts: readonly NoteText[]): NoteText[] {
  return texts.toSorted((a, b) => a.text.length - b.text.length)
}

const NAMES_SQL = Sql`${withOwnThingsSql(Sql`named_things`)} ${namesOnNoteSql(Sql`?2`)}`

/** Adds the kinds of things, because few recipes contain the word "recipe". */
function namesOn({ db, account }: AccountRows, noteId: NoteId): string {
  const kinds: Record<string, string> = SEARCH_NOTE_TYPES
  return prepared(db, NAMES_SQL)
    .all(account, noteId)
    .map(({ kind, names }) => (kind === null ? names : `${kinds[String(kind)] ?? ''}: ${names}`))
    .filter(Boolean)
    .join('\n')
}

/** What the pictures show. Other columns aren't read, because they can contain the text of a whole book. */
function descriptionsOf({ db, account }: AccountRows, attached: readonly StoredFile[]): string {
  const read = prepared(db, Sql`SELECT description FROM file_words WHERE account = ? AND id = ?`)
  return attached
    .map(({ id, announced }) => read.get(account, id)?.description ?? announced?.description)
    .filter(Boolean)
    .join('\n')
}

function sourceOf({ name, from }: ReadText): string {
  if (name === 'words in the file') return 'file'
  if (from === 'image') return 'photo'
  return from === 'recording' ? 'recording' : 'source'
}
