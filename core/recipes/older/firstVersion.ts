import { wholeBatch } from '../records/recipeServings'
import {
  type OlderVersion,
  type RecipeSelection,
  recipeOlderVersionSchema,
} from '../records/recordContents'
import { type OlderFields, olderId, readOlderRecipe } from './readOlderRecipe'

type FirstVersion = {
  version: { id: string; content: OlderVersion }
  selection: { id: string; content: RecipeSelection }
}

const DOUBTS = [
  {
    field: 'source',
    reason:
      'The reading does not identify which words came from the source and which came from the note.',
  },
  // So the list of equipment is always empty.
  { field: 'equipment', reason: 'Equipment has not been read.' },
]

/**
 * Creates the first version of a recipe that was saved before recipes had versions. Several devices and the server
 * may do this before they sync, so the same recipe always produces the same records with the same ids. Returns null
 * if the recipe is empty or some of its fields are invalid.
 */
export function firstVersionOf(fields: OlderFields): FirstVersion | null {
  const older = readOlderRecipe(fields)
  const { title, ingredients, equipment, steps, yield: servings, unreadable } = older
  const isEmpty = ingredients.length === 0 && steps.length === 0 && servings === null
  if (unreadable || isEmpty) return null

  const { data: content } = recipeOlderVersionSchema.safeParse({
    kind: 'legacy_revision',
    sourceId: null,
    sourceVersion: null,
    title,
    yield: servings,
    equipment,
    ingredients,
    steps,
    issues: DOUBTS.map((doubt) => ({ ...doubt, acknowledged: false })),
  })
  if (!content) return null
  const id = olderId(fields.recipeId, 'version')
  const selection = { id: olderId(fields.recipeId, 'selection'), content: wholeBatch(id, servings) }
  return { version: { id, content }, selection }
}
