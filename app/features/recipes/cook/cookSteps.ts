import type { StepTextPart } from '@fendles/core/recipes/amounts/stepTextParts'
import type { CookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import type { RowOptions } from '@fendles/core/recipes/shown/ingredientRows'
import {
  type StepAmount,
  stepIngredientsOf,
  stepPartsOf,
} from '@fendles/core/recipes/shown/stepWords'
import { type StepTimer, stepTimerOf } from '@fendles/core/recipes/timers/stepTimerOf'
import type { StepClip } from '../clips/stepClip'

export type CookStep = {
  id: string
  parts: StepTextPart[]
  /** What the step uses, for the servings being cooked. Each use of an ingredient has its own tick, kept by `useId`. */
  amounts: (StepAmount & { isTicked: boolean })[]
  timer: StepTimer | null
  clip: StepClip | null
}

export type CookOptions = Pick<RowOptions, 'units' | 'locale'>

/** A session remembers steps by their ids, so steps without an id are left out. */
export function cookSteps(cook: CookedRecipe, options: CookOptions): CookStep[] {
  const { checkedUses, batchScale: scale } = cook.session
  return cook.recipe.steps.flatMap((step) => {
    const { id, video } = step
    if (id === null) return []
    const isTicked = ({ useId }: StepAmount) =>
      checkedUses.some((use) => use.stepId === id && use.ingredientUseId === useId)
    const amounts = stepIngredientsOf(cook, step, { ...options, scale }).map((used) => ({
      ...used,
      isTicked: isTicked(used),
    }))
    const { recipeId } = cook.sessionRow
    return {
      id,
      amounts,
      parts: stepPartsOf(cook, step, { ...options, scale }),
      timer: stepTimerOf(step),
      clip: video && { recipeId, revisionId: cook.id, stepId: id, ...video },
    }
  })
}
