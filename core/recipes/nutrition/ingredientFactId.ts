import { derivedId } from '../../ids/derivedId'
import type { IngredientMeasurement, NutritionEvidence } from '../records/recordContents'

type Fact = Pick<
  NutritionEvidence | IngredientMeasurement,
  'kind' | 'sourceRevisionId' | 'ingredientId'
>

/**
 * The id of the record that stores an ingredient's weight, or the food it was matched to. Devices
 * derive the same id, so that they don't create two records.
 */
export function ingredientFactId({ kind, sourceRevisionId, ingredientId }: Fact): string {
  const subject = kind === 'nutrition_evidence' ? 'food' : 'weight'
  return derivedId(`fendles:recipe-${subject}:${sourceRevisionId}:${ingredientId}`)
}
