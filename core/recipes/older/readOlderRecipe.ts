import { z } from 'zod'
import { recordOf } from '../../values/recordOf'
import type { IngredientLine, StepLine } from '../records/recordContents'
import { stepInWords } from '../records/stepInWords'
import { olderAmountText } from './olderAmountText'

/** A recipe from before there were versions: everything in it stands in its attributes. */
export type OlderRecipe = {
  title: string
  yield: number | null
  /** Lines have no ids before the recipe has a version. */
  ingredients: IngredientLine[]
  equipment: []
  steps: StepLine[]
  /** Some of the attributes aren't as they should be, so no version can be made of them. */
  unreadable: boolean
  attributes: Record<string, unknown>
}

const quantity = z.number().positive().nullish()
const unit = z.string().nullish()

/** The oldest are plain texts. */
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

const ingredientSchema = ingredientWith({ qty: quantity.catch(null), unit: unit.catch(null) })

type OlderIngredient = z.infer<typeof ingredientSchema>

export function readOlderRecipe(title: string, stored: unknown): OlderRecipe {
  const attributes = recordOf(stored)
  return {
    title,
    yield: quantity.safeParse(attributes.servings).data ?? null,
    ingredients: entriesOf(attributes.ingredients, ingredientSchema).map(ingredientLine),
    equipment: [],
    steps: entriesOf(attributes.steps, z.string()).map(stepInWords),
    unreadable: !readableAttributes.safeParse(attributes).success,
    attributes,
  }
}

function entriesOf<Entry>(list: unknown, schema: z.ZodType<Entry>): Entry[] {
  if (!Array.isArray(list)) return []
  return list.flatMap((entry) => schema.safeParse(entry).data ?? [])
}

function ingredientLine({ text, qty, unit }: OlderIngredient): IngredientLine {
  const amount = { value: qty ?? null, upperValue: null, unit: unit ?? null }
  return {
    id: null,
    text,
    amount: { ...amount, text: olderAmountText(text, amount), volumeConvention: null },
    preparation: null,
    group: null,
    optional: false,
    evidence: null,
  }
}
