import { z } from 'zod'
import { derivedId } from '../../ids/derivedId'
import type { ThingId } from '../../ids/recordId'
import { recordOf } from '../../values/recordOf'
import {
  type IngredientLine,
  type StepLine,
  volumeConventionSchema,
} from '../records/recordContents'
import { textOnlyStep } from '../records/textOnlyStep'
import { olderAmountText } from './olderAmountText'

/** A recipe without versions. Its ingredients and steps are stored in its attributes. */
export type OlderRecipe = {
  title: string
  yield: number | null
  ingredients: IngredientLine[]
  equipment: []
  steps: StepLine[]
  /** Whether some attributes are invalid, so that no version can be created from them. */
  unreadable: boolean
  attributes: Record<string, unknown>
}

export type OlderFields = { recipeId: ThingId; name: string; attributes: unknown }

const quantity = z.number().positive().nullish()
const unit = z.string().nullish()

/** In the oldest recipes, ingredients are plain strings. */
const ingredientWith = <Fields extends z.ZodRawShape>(fields: Fields) =>
  z.preprocess(
    (entry) => (typeof entry === 'string' ? { text: entry } : entry),
    z.object({ text: z.string(), ...fields }),
  )

const readableAttributes = z.object({
  ingredients: z.array(ingredientWith({ qty: quantity, unit })).optional(),
  steps: z.array(z.string()).optional(),
  servings: quantity,
})

const ingredientSchema = ingredientWith({
  qty: quantity.catch(null),
  unit: unit.catch(null),
  volumeConvention: volumeConventionSchema.nullish().catch(null),
})

type OlderIngredient = z.infer<typeof ingredientSchema>

export function readOlderRecipe({ recipeId, name, attributes: stored }: OlderFields): OlderRecipe {
  const attributes = recordOf(stored)
  const ingredients = entriesOf(attributes.ingredients, ingredientSchema).map(ingredientLine)
  const steps = entriesOf(attributes.steps, z.string()).map(textOnlyStep)
  return {
    title: name,
    yield: quantity.safeParse(attributes.servings).data ?? null,
    ingredients: withIds(ingredients, (line) => olderId(recipeId, `ingredient:${line}`)),
    equipment: [],
    steps: withIds(steps, (line) => olderId(recipeId, `step:${line}`)),
    unreadable: !readableAttributes.safeParse(attributes).success,
    attributes,
  }
}

/** Every device and the server generate the same id, so lines keep their ids when the recipe gets its first version. */
export function olderId(recipeId: ThingId, part: string): string {
  return derivedId(`fendles:older-recipe:${recipeId}:${part}`)
}

/**
 * Ids are based on the text of a line, so that they stay the same if lines are added above. Equal lines are numbered.
 */
function withIds<Line extends { text: string }>(lines: Line[], idOf: (line: string) => string) {
  const counts = new Map<string, number>()
  return lines.map((line) => {
    const nth = counts.get(line.text) ?? 0
    counts.set(line.text, nth + 1)
    return { ...line, id: idOf(`${nth}:${line.text}`) }
  })
}

function entriesOf<Entry>(list: unknown, schema: z.ZodType<Entry>): Entry[] {
  if (!Array.isArray(list)) return []
  return list.flatMap((entry) => schema.safeParse(entry).data ?? [])
}

function ingredientLine({ text, qty, unit, volumeConvention = null }: OlderIngredient) {
  const amount = { value: qty ?? null, upperValue: null, unit: unit ?? null }
  return {
    id: null,
    text,
    amount: { ...amount, text: olderAmountText(text, amount), volumeConvention },
    preparation: null,
    group: null,
    optional: false,
    evidence: null,
  }
}
