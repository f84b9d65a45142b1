import type { ThingId } from '@fendles/core/ids/recordId'
import { conventionOf } from '@fendles/core/recipes/amounts/amountUnits'
import { firstVersionOf } from '@fendles/core/recipes/older/firstVersion'
import { readOlderIngredient } from '@fendles/core/recipes/older/olderIngredient'
import { versionsOf } from '@fendles/core/recipes/records/liveRecords'
import { things } from '@fendles/core/schema/things'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { recordOf } from '@fendles/core/values/recordOf'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { transaction } from '../storage/database'
import { isStorageTrouble } from '../storage/isStorageTrouble'
import { detailsOf } from '../things/thingDetails'
import { addVersion, createFirstVersion, isTyped } from './addVersion'
import { EMPTY_RECIPE, hasLines } from './reading/foundRecipe'
import { versionOf } from './reading/recipeVersion'
import { type Context, recipeRecords } from './recipeRecords'

const TYPED = ['ingredients', 'steps', 'servings'] as const

/**
 * Whether an operation changes the ingredients, steps or servings in a recipe's `attributes`.
 * Devices do this as long as they have no version of the recipe.
 */
export function typesInRecipe(op: OutboxOp): boolean {
  if (op.entity !== 'entity' || op.op !== 'upsert') return false
  const { attributes, expectedFields } = op.payload
  const [after, before] = [recordOf(attributes), recordOf(expectedFields?.attributes)]
  return (
    attributes !== undefined &&
    expectedFields?.attributes !== undefined &&
    TYPED.some((field) => !isSameValue(after[field], before[field]))
  )
}

/**
 * Adds a version that contains what the person typed. If this fails, the recipe stays as it is and
 * the device can still sync.
 */
export function readTyped(context: Context, recipeId: ThingId): void {
  try {
    transaction(context.rows.db, () => saveTyped(context, recipeId))
  } catch (error) {
    if (isStorageTrouble(error)) throw error
    console.error(error)
  }
}

function saveTyped(context: Context, recipeId: ThingId): void {
  const { rows } = context
  const thing = rows.find(things, recipeId)
  if (thing?.kind !== 'recipe' || thing.deleted_at !== null) return
  const { name } = thing
  const { attributes } = detailsOf(thing)
  const typed = firstVersionOf({ recipeId, name, attributes })?.version.content
  if (!typed) return
  const cups = conventionOf(typed.ingredients)
  const found = {
    ...EMPTY_RECIPE,
    title: name,
    servings: typed.yield === null ? null : String(typed.yield),
    ingredients: typed.ingredients.map((line) => {
      const { id: _, ...read } = readOlderIngredient(line, cups)
      return { text: line.text, group: null, read }
    }),
    steps: typed.steps.map(({ text }) => text),
  }
  if (!hasLines(found)) return
  const source = { origin: 'person' } as const
  const recipe = { found, name, version: versionOf(found), language: null, video: null, source }
  // The first version contains the ids of the lines, which the new version keeps.
  createFirstVersion(context, thing)
  const versions = versionsOf(recipeRecords(rows, recipeId))
  const last = versions.find(({ content }) => isTyped(thing, content))
  addVersion(context, thing, { noteId: recipeId, recipe, lastId: last?.id ?? null })
}
