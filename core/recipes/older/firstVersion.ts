import { derivedId } from '../../ids/derivedId'
import type { ThingId } from '../../ids/recordId'
import { wholeBatch } from '../records/recipeServings'
import {
  type OlderVersion,
  type RecipeSelection,
  recipeOlderVersionSchema,
} from '../records/recordContents'
import { readOlderRecipe } from './readOlderRecipe'

export type FirstVersion = {
  version: { id: string; content: OlderVersion }
  selection: { id: string; content: RecipeSelection }
}

const DOUBTS = [
  {
    field: 'source',
    reason:
      'The reading does not identify which words came from the source and which came from the note.',
  },
  { field: 'equipment', reason: 'Equipment has not been read.' },
]

/**
 * What makes a recipe from before there were versions one that has a version. Each device and the server
 * may do it before they hear of each other, so all of them make the same records, with the same ids.
 * Null where there is nothing to make a version of.
 */
export function firstVersionOf({
  recipeId,
  name,
  attributes,
}: {
  recipeId: ThingId
  name: string
  attributes: unknown
}): FirstVersion | null {
  const older = readOlderRecipe(name, attributes)
  const { title, ingredients, equipment, steps, yield: servings, unreadable } = older
  const isEmpty = ingredients.length === 0 && steps.length === 0 && servings === null
  if (unreadable || isEmpty) return null

  const idOf = (part: string) => derivedId(`fendles:older-recipe:${recipeId}:${part}`)
  const { data: content } = recipeOlderVersionSchema.safeParse({
    kind: 'legacy_revision',
    sourceId: null,
    sourceVersion: null,
    title,
    yield: servings,
    equipment,
    ingredients: withIds(ingredients, (line) => idOf(`ingredient:${line}`)),
    steps: withIds(steps, (line) => idOf(`step:${line}`)),
    issues: DOUBTS.map((doubt) => ({ ...doubt, acknowledged: false })),
  })
  if (!content) return null
  const id = idOf('version')
  const selection = wholeBatch(id, servings)
  return { version: { id, content }, selection: { id: idOf('selection'), content: selection } }
}

/**
 * Lines are named by their words, so a change of one finds it even if lines were added before it. Equal
 * ones are counted.
 */
function withIds<Line extends { text: string }>(lines: Line[], idOf: (line: string) => string) {
  const seen = new Map<string, number>()
  return lines.map((line) => {
    const nth = seen.get(line.text) ?? 0
    seen.set(line.text, nth + 1)
    return { ...line, id: idOf(`${nth}:${line.text}`) }
  })
}
