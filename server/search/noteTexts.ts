import type { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things as savedThings } from '@fendles/core/schema/things'
import { SEARCH_NOTE_TYPES } from '@fendles/core/search/searchFilters'
import type { SearchHit } from '@fendles/core/wire/search'
import type { StoredFile, StoredFiles } from '../files/storedFiles'
import { type ReadText, readTexts } from '../sources/textsToKeep'
import type { AccountRows } from '../storage/accountRows'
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
  const things = rows.where(savedThings, OF_NOTE_SQL, rows.account, note.id)
  return [
    ...Object.entries(fields).map(([matchedIn, text]) => ({
      matchedIn,
      text: text ?? '',
      held: null,
    })),
    { matchedIn: 'subject', text: things.map(subjectOf).join('\n'), held: null },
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

const OF_NOTE_SQL = Sql`"deleted_at" IS NULL AND "kind" <> 'task' AND "id" IN (
  SELECT entity_id FROM item_entities WHERE account = ? AND item_id = ? AND deleted_at IS NULL)`

/** Adds the kind of the thing, because few recipes contain the word "recipe". */
function subjectOf({ kind, name }: StoredRow<typeof savedThings>): string {
  const kinds: Record<string, string> = SEARCH_NOTE_TYPES
  return `${kinds[kind] ?? ''}: ${name}`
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
