import { recipeTimeMinutes } from '@fendles/app/parts/recipes/shown/recipeTime'
import { servingEnergy } from '@fendles/app/parts/recipes/shown/servingEnergy'
import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import { recipeEquipmentSize } from '@fendles/core/recipes/amounts/recipeEquipmentSize'
import type { StepTextPart } from '@fendles/core/recipes/amounts/stepTextParts'
import { equipmentPainting } from '@fendles/core/recipes/artwork/paintingOf'
import type { EquipmentArtId } from '@fendles/core/recipes/artwork/paintings'
import { hasRefusedChanges } from '@fendles/core/recipes/reader/loadRecipe'
import type { RecipeRecordState } from '@fendles/core/recipes/reader/recipeStore'
import type { StepLine } from '@fendles/core/recipes/records/recordContents'
import {
  buildIngredients,
  type GroupRow,
  type IngredientRow,
  type RowOptions,
} from '@fendles/core/recipes/shown/ingredientRows'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import type { ShownRecipe } from '@fendles/core/recipes/shown/shownRecipe'
import { amountsLineOf, stepPartsOf } from '@fendles/core/recipes/shown/stepWords'
import { type StepTimer, stepTimerOf } from '@fendles/core/recipes/timers/stepTimerOf'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { durationWording } from '@fendles/core/wording/durationWording'
import { factLine } from '@fendles/core/wording/factLine'

export type Servings = {
  count: number
  canChange: boolean
  /** Whether the servings were estimated because the source doesn't mention them. */
  isEstimated: boolean
}

/**
 * A heading, an ingredient, or a "rest": all ingredients below one heading that have no amount,
 * such as salt and pepper.
 */
export type IngredientEntry =
  | GroupRow
  | { kind: 'row'; key: string; row: IngredientRow }
  | { kind: 'rest'; key: string; rows: [IngredientRow, ...IngredientRow[]] }

export type RecipeTool = {
  key: string
  art: EquipmentArtId | null
  name: string
  size: string | null
}

export type RecipeStep = {
  key: string
  parts: StepTextPart[]
  /** The ingredients used in the step, with amounts. Empty if they aren't known. */
  amounts: string
  /** Null if the step has no duration. */
  timer: StepTimer | null
  /** Where the source's video shows the step. */
  video: StepLine['video']
}

type Options = Pick<RowOptions, 'units' | 'locale'> & {
  /** The servings that the person just chose. */
  chosen: number | null
}

export type RecipeOnPage = ReturnType<typeof recipePageModel>

export function recipePageModel(shown: ShownRecipe, { chosen, ...options }: Options) {
  const { recipe } = shown
  const { adjustable, servings, scale } = pageServings(shown, chosen)
  const rowOptions = { ...options, scale }
  const rows = buildIngredients(shown, rowOptions)
  return {
    servings:
      servings === null
        ? null
        : {
            count: servings,
            canChange: adjustable,
            isEstimated:
              shown.status === 'ready' &&
              !!shown.recipe.yieldEstimated &&
              servings === recipe.yield,
          },
    energy: shown.status === 'ready' ? servingEnergy(shown) : null,
    ingredients: ingredientEntries(rows.map(withCapital)),
    tools: recipe.equipment.map(
      ({ id, text, size }, index): RecipeTool => ({
        key: id ?? String(index),
        art: equipmentPainting({ text }),
        name: startWithCapital(text),
        size: recipeEquipmentSize(text, size),
      }),
    ),
    steps: recipe.steps.map(
      (step, index): RecipeStep => ({
        key: step.id ?? String(index),
        parts: stepPartsOf(shown, step, rowOptions),
        amounts: amountsLineOf(shown, step, rowOptions),
        timer: stepTimerOf(step),
        video: step.video,
      }),
    ),
    notes: [...new Set(shown.status === 'ready' ? shown.recipe.notes : [])],
  }
}

function withCapital(row: GroupRow | IngredientRow): GroupRow | IngredientRow {
  if (row.kind === 'group') return { ...row, label: startWithCapital(row.label) }
  return { ...row, name: startWithCapital(row.name), amount: startWithCapital(row.amount) }
}

function ingredientEntries(rows: readonly (GroupRow | IngredientRow)[]): IngredientEntry[] {
  const entries: IngredientEntry[] = []
  let withoutAmount: IngredientRow[] = []
  const endGroup = () => {
    const [first, ...others] = withoutAmount
    if (first) entries.push({ kind: 'rest', key: `rest:${first.key}`, rows: [first, ...others] })
    withoutAmount = []
  }
  for (const row of rows) {
    if (row.kind === 'group') {
      endGroup()
      entries.push(row)
    } else if (row.amount.trim() === '') withoutAmount.push(row)
    else entries.push({ kind: 'row', key: row.key, row })
  }
  endGroup()
  return entries
}

/** Facts shown at the top of the page: "45 min", "Italian · Dinner · Vegetarian". */
export function recipeHeadline({ attributes }: Pick<SavedThing, 'attributes'>) {
  const recipe = parseThingAttributes('recipe', attributes)
  const { cuisine, mealType, dietary = [] } = recipe
  return {
    time: durationWording(recipeTimeMinutes(recipe)),
    kinds: factLine([cuisine, mealType, ...dietary].map((word) => word && startWithCapital(word))),
  }
}

export function needsRecovery(state: RecipeRecordState): boolean {
  return hasRefusedChanges(state) || state.records.some(({ status }) => status === 'failed')
}
