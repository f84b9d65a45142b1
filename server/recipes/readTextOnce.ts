import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { cutText } from '@fendles/core/values/cutText'
import { createReader } from '../apart/createReader'
import { accountExistsSql } from '../storage/accountGuards'
import type { AccountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { read_texts } from '../storage/serverTables'
import { READER_VERSION } from './reading/readerVersion'
import type { RecipeInLines } from './reading/recipesInLines'
import { recipesInText, type TextToRead } from './reading/recipesInText'
import { looksLikeRecipe } from './reading/sectionOf'

/**
 * Texts up to this length take a few milliseconds. Longer ones are read in another process, because they could block
 * the server.
 */
const MAX_INLINE_LENGTH = 4000

/** Longer notes are probably pasted files, so only the beginning is read. */
const MAX_READ_LENGTH = 60_000

export const readablePart = (content: string) => cutText(content, MAX_READ_LENGTH)

const readApart = createReader<TextToRead, RecipeInLines[]>(
  join(import.meta.dirname, 'recipeProcess.ts'),
)

type TextOfNote = TextToRead & {
  /** The id of the file that contains the text, or of the note itself. */
  id: string
  noteId: NoteId
}

/**
 * Finds the recipes in a text and stores them. Later calls return the stored recipes, unless the text or our rules for
 * finding recipes have changed. If none were found, the text is read again when the person asks for its recipe.
 */
export async function readTextOnce(
  rows: AccountRows,
  { id, noteId, ...textToRead }: TextOfNote,
  stopped: AbortSignal,
): Promise<RecipeInLines[]> {
  const { text } = textToRead
  const text_hash = hashOfText(text)
  const stored = rows.find(read_texts, id)
  const storedRecipes: RecipeInLines[] = JSON.parse(stored?.recipes ?? '[]')
  const isNew = stored?.text_hash !== text_hash || stored.reader !== READER_VERSION
  if (!isNew && (storedRecipes.length > 0 || !textToRead.isRecipe)) return storedRecipes
  // A text that was recognized as a recipe still counts as one while somebody edits it.
  const isRecipe = textToRead.isRecipe || storedRecipes.length > 0
  if (!isRecipe && !looksLikeRecipe(text)) {
    if (stored) rows.remove(read_texts, id)
    return []
  }
  const material = { ...textToRead, isRecipe }
  const recipes =
    text.length <= MAX_INLINE_LENGTH
      ? recipesInText(material)
      : // Null if reading took too much time or memory. Stored as no recipes, because it would fail again.
        ((await readApart(rows.account, material, stopped)) ?? [])
  rows.save(read_texts, { id, note_id: noteId, text_hash, reader: READER_VERSION, recipes })
  return recipes
}

/** Makes `notesToReadAgain` return a note that can't be read yet, if its text may contain a recipe. */
export function readTextLater(
  rows: AccountRows,
  { id, content }: { id: NoteId; content: string },
): void {
  if (rows.find(read_texts, id)) rows.update(read_texts, id, { reader: 0 })
  else if (looksLikeRecipe(readablePart(content))) {
    rows.insert(read_texts, { id, note_id: id, text_hash: '', reader: 0, recipes: [] })
  }
}

/** Earlier versions of the server read notes without storing the results. Adds those notes to `notesToReadAgain`. */
export function addNotesReadEarlier(db: Database): void {
  if (db.prepare(Sql`SELECT 1 FROM read_texts LIMIT 1`).get()) return
  const accountExists = accountExistsSql(Sql`account`)
  db.exec(Sql`INSERT INTO read_texts (account, id, note_id, text_hash, reader, recipes)
    SELECT account, id, id, '', 0, '[]' FROM items
      WHERE ${accountExists} AND deleted_at IS NULL AND ${saysIngredientsSql(Sql`content`)}
    UNION ALL SELECT account, id, item_id, '', 0, '[]' FROM file_words
      WHERE ${accountExists} AND ${saysIngredientsSql(Sql`words`)}`)
}

/** Notes whose texts were read with other rules or not at all. */
export function notesToReadAgain(
  db: Database,
  only: AccountId | null,
): { account: AccountId; noteId: NoteId }[] {
  const older = db.prepare(Sql`SELECT DISTINCT account, note_id FROM read_texts
    WHERE account = ifnull(?, account) AND reader <> ? AND ${accountExistsSql(Sql`account`)}`)
  return older.all(only, READER_VERSION).map(({ account, note_id }) => {
    return { account: idFrom(String(account)), noteId: idFrom(String(note_id)) }
  })
}

/** The word "ingredients" in English, German, French, Spanish and Italian. */
const saysIngredientsSql = (text: Sql) =>
  Sql`(${text} LIKE '%ingr_dient%' OR ${text} LIKE '%zutaten%')`

export function hashOfText(text: string): string {
  return createHash('sha256').update(text).digest('hex').slice(0, 16)
}
