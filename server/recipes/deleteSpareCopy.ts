import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { shopping_recipes } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { deleteThing } from '../operations/thingDeletion'
import { recipe_origins } from '../storage/serverTables'
import { isMatchedFood } from './addVersion'
import { contentHashOf } from './reading/recipeVersion'
import { findOrigins, isCut, isInText, isStillLinked, type Origin } from './recipeOrigins'
import { type Context, recipeRecords } from './recipeRecords'
import type { NoteRecipe } from './recipesOfNote'

/** The recipes that were read from a note's text, but are no longer in it. `recipes` are those that still are. */
export function findDeletedTexts(
  context: Context,
  noteId: NoteId,
  recipes: readonly NoteRecipe[],
): Origin[] {
  const written = new Set([...findOrigins(context, noteId, recipes).values()].map(({ id }) => id))
  const isLeft = (origin: Origin) => !written.has(origin.id) && isInText(context, origin)
  return context.rows.where(recipe_origins, Sql`"note_id" = ?`, noteId).filter(isLeft)
}

/**
 * If a recipe was copied with its text, and the text was then deleted from one of the two notes (`left`), the person has
 * moved it, or had pasted it into the wrong note. Deletes one of the two recipes if nobody has used it, so that the
 * recipe isn't listed twice. Returns the note to read again if the other recipe now moves there.
 */
export function deleteSpareCopy(context: Context, left: Origin): NoteId | null {
  const isSame = Sql`instr("source_version", ?) = 1 AND "recipe_id" <> ?`
  const isWritten = (origin: Origin) =>
    isInText(context, origin) && !isCut(context, origin, origin.source_version)
  if (!isStillLinked(context, left)) return null
  const other = context.rows
    .where(recipe_origins, isSame, contentHashOf(left.source_version), left.recipe_id)
    .find((origin) => isStillLinked(context, origin) && isWritten(origin))
  if (!other || (other.note_id !== left.note_id && isWritten(left))) return null
  const spare = [left, other].find(({ recipe_id }) => isUntouched(context, recipe_id))
  if (spare) deleteSpare(context, spare)
  return spare === other ? other.note_id : null
}

/** Whether nobody has changed or used a recipe since the server saved it. */
function isUntouched({ rows }: Context, recipeId: ThingId): boolean {
  const recipe = rows.find(things, recipeId)
  const isUsed = [
    recipe?.state !== null,
    recipe?.name_status === 'corrected',
    rows.where(thingLinks, Sql`"entity_id" = ?`, recipeId).length > 1,
    rows.where(thingFilings, Sql`"entity_id" = ?`, recipeId).length > 0,
    rows.where(shopping_recipes, Sql`"recipe_id" = ?`, recipeId).length > 0,
    // The server saves a recipe and all its records at the same time.
    recipeRecords(rows, recipeId).some(
      ({ content, updatedAt }) => updatedAt !== recipe?.updated_at && !isMatchedFood(content),
    ),
  ]
  return !isUsed.includes(true)
}

function deleteSpare(context: Context, { id, note_id: noteId, recipe_id: recipeId }: Origin): void {
  const { rows, now } = context
  rows.remove(recipe_origins, id)
  // Otherwise, the recipe would count as removed by the person if its text is pasted again.
  rows.remove(thingLinks, pairId(noteId, recipeId))
  // Not `now`, so that a correction restores the recipe if it was made on an offline device and arrives later.
  const madeAt = rows.find(things, recipeId)?.updated_at ?? now
  deleteThing({ rows, now, madeAt }, recipeId)
}
