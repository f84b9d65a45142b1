import { derivedId } from '../../ids/derivedId'
import type { IngredientMeasurement, NutritionEvidence } from '../records/recordContents'

type Fact = Pick<
  NutritionEvidence | IngredientMeasurement,
  'kind' | 'sourceRevisionId' | 'ingredientId'
>

/**
 * The id of the record with an ingredient's food or weight. It is the same on every device, so that an ingredient
 * doesn't get two foods or two weights.
 */
export function ingredientFactId({ kind, sourceRevisionId, ingredientId }: Fact): string {
  const subject = kind === 'nutrition_evidence' ? 'food' : 'weight'
  return derivedId(`fendles:recipe-${subject}:${sourceRevisionId}:${ingredientId}`)
}
