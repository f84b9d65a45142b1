import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import { recipe_origins } from '../storage/serverTables'
import { detailsOf } from '../things/thingDetails'
import { carryFacts } from './carryFacts'
import type { Origin } from './recipeOrigins'
import { type Context, writeRecipeRecord } from './recipeRecords'
import { OWN_TEXT } from './recipesOfNote'
import { storedRecipe } from './storedRecipe'

/**
 * Gives the copy of a note its own copies of the recipes that are written in the note's text, with the person's
 * corrections. If both notes had the same recipe, editing the text of one would change the recipe of the other.
 * Returns the ids of the copies by those of the originals.
 */
export function copyWrittenRecipes(
  context: Context,
  { noteId, id: copiedNoteId }: { noteId: NoteId; id: NoteId },
): Map<ThingId, ThingId> {
  const { rows } = context
  const copies = new Map<ThingId, ThingId>()
  for (const origin of rows.where(recipe_origins, Sql`"note_id" = ?`, noteId)) {
    const { recipe_id: recipeId, recipe_key: key } = origin
    const isInNote = rows.find(thingLinks, pairId(noteId, recipeId))?.deleted_at === null
    const isWritten = isInNote && key.startsWith(`${OWN_TEXT} `)
    const copy = isWritten && copyWrittenRecipe(context, origin, copiedNoteId)
    if (copy) copies.set(recipeId, copy.recipe_id)
  }
  return copies
}

/** Copies a recipe with the person's corrections, for a note that contains the same text. */
export function copyWrittenRecipe(context: Context, origin: Origin, noteId: NoteId): Origin | null {
  const copy = copyRecipe(context, origin.recipe_id)
  if (!copy) return null
  const { recipeId, versionId } = copy
  const id = `${noteId}/${origin.recipe_key}/${recipeId}`
  const copied = { id, note_id: noteId, recipe_id: recipeId, version_id: versionId }
  context.rows.save(recipe_origins, { ...origin, ...copied })
  return { ...origin, ...copied }
}

/** Copies the version shown, without how often it was cooked. Null if the recipe was deleted or has no version. */
function copyRecipe(context: Context, id: ThingId) {
  const { rows, now } = context
  const thing = rows.find(things, id)
  const recipe = storedRecipe(rows, id)
  if (!thing || recipe?.status !== 'ready') return null
  const { attributes, attributeMeta } = detailsOf(thing)
  const { madeCount: _, ...details } = attributes
  const { name, kind, created_by, name_status, origin } = thing
  const recipeId: ThingId = newId()
  rows.insert(things, {
    id: recipeId,
    name,
    kind,
    created_by,
    name_status,
    origin,
    normalized_name: uniqueIdentityKey(),
    attributes: details,
    attribute_meta: attributeMeta,
    created_at: now,
    updated_at: now,
  })
  const version = { id: newId(), content: recipe.original }
  writeRecipeRecord(context, recipeId, version)
  const changes = recipe.personalChanges
    .filter(({ content }) => content.sourceRevisionId === recipe.id)
    .map(({ content }) => ({
      id: newId(),
      revision: 1,
      content: { ...content, sourceRevisionId: version.id },
    }))
  for (const change of changes) writeRecipeRecord(context, recipeId, change)
  if (recipe.selection) {
    const content = { ...recipe.selection, sourceRevisionId: version.id }
    writeRecipeRecord(context, recipeId, { id: newId(), content })
  }
  carryFacts(context, recipeId, { from: recipe, to: version, changes })
  return { recipeId, versionId: version.id }
}
