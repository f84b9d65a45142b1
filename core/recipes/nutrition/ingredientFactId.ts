import { derivedId } from '../../ids/derivedId'
import type { IngredientMeasurement, NutritionEvidence } from '../records/recordContents'

type Fact = Pick<
  NutritionEvidence | IngredientMeasurement,
  'kind' | 'sourceRevisionId' | 'ingredientId'
>

/**
 * The id of the record with an ingredient's food or weight. Two devices create the same id, so the server accepts one
 * record and refuses the other.
 */
export function ingredientFactId({ kind, sourceRevisionId, ingredientId }: Fact): string {
  const subject = kind === 'nutrition_evidence' ? 'food' : 'weight'
  return derivedId(`fendles:recipe-${subject}:${sourceRevisionId}:${ingredientId}`)
}
