import type { NoteId } from '@fendles/core/ids/recordId'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import type { notes } from '@fendles/core/schema/notes'
import { named_things, note_sources } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things as savedThings } from '@fendles/core/schema/things'
import { SEARCH_NOTE_TYPES } from '@fendles/core/search/searchFilters'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { recordOf } from '@fendles/core/values/recordOf'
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
  const subjects = [...things.map(subjectOf), pageOf(rows, note), ...linkedPages(rows, note.id)]
  return [
    ...Object.entries(fields).map(([matchedIn, text]) => ({
      matchedIn,
      text: text ?? '',
      held: null,
    })),
    { matchedIn: 'subject', text: subjects.join('\n'), held: null },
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

/** Details that are names: of people, companies and places. */
const NAMES = [
  'authors',
  'director',
  'cast',
  'showName',
  'publisher',
  'venue',
  'brand',
  'model',
  'merchant',
  'siteName',
  'venueName',
]

/** Adds the kind of the thing, because few recipes contain the word "recipe". */
function subjectOf(thing: StoredRow<typeof savedThings>): string {
  const kinds: Record<string, string> = SEARCH_NOTE_TYPES
  const details = recordOf(parsedJson(thing.attributes))
  const names = [thing.formatted_address, ...NAMES.flatMap((name) => details[name])]
  return listed([`${kinds[thing.kind] ?? ''}: ${thing.name}`, ...names])
}

/** The page that the note was made from. */
function pageOf(rows: AccountRows, note: StoredRow<typeof notes>): string {
  const { title, siteName } = enrichmentOf(note.enrichment) ?? {}
  const author = recordOf(parsedJson(rows.find(note_sources, note.id)?.author))
  return listed([title, author.name, siteName])
}

/** The pages that the note links to, as the app lists them below the note. */
function linkedPages(rows: AccountRows, noteId: NoteId): string[] {
  const shown = Sql`"item_id" = ? AND "deleted_at" IS NULL
    AND ifnull("verdict", '') NOT IN ('rejected', 'removed')`
  return rows.where(named_things, shown, noteId).map(({ match }) => {
    const { title, creator, site } = recordOf(parsedJson(match))
    return listed([title, creator, site])
  })
}

const listed = (names: readonly unknown[]) =>
  names.filter((name) => typeof name === 'string' && name !== '').join(', ')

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
