import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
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

export function notesToReadAgain(db: Database): { account: AccountId; noteId: NoteId }[] {
  const accountExists = accountExistsSql(Sql`account`)
  // Earlier versions of the server read notes without storing the results, so add those notes.
  if (!db.prepare(Sql`SELECT 1 FROM read_texts LIMIT 1`).get()) {
    db.exec(Sql`INSERT INTO read_texts (account, id, note_id, text_hash, reader, recipes)
      SELECT account, id, id, '', 0, '[]' FROM items
        WHERE ${accountExists} AND deleted_at IS NULL AND source IS NOT 'import'
          AND ${saysIngredientsSql(Sql`content`)}
      UNION ALL SELECT account, id, item_id, '', 0, '[]' FROM file_words
        WHERE ${accountExists} AND ${saysIngredientsSql(Sql`words`)}`)
  }
  const older = db.prepare(
    Sql`SELECT DISTINCT account, note_id FROM read_texts WHERE reader <> ? AND ${accountExists}`,
  )
  return older.all(READER_VERSION).map(({ account, note_id }) => {
    return { account: idFrom(String(account)), noteId: idFrom(String(note_id)) }
  })
}

/** The word "ingredients" in English, German, French, Spanish and Italian. */
const saysIngredientsSql = (text: Sql) =>
  Sql`(${text} LIKE '%ingr_dient%' OR ${text} LIKE '%zutaten%')`

export function hashOfText(text: string): string {
  return createHash('sha256').update(text).digest('hex').slice(0, 16)
}
