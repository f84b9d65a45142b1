import { derivedId } from '../../ids/derivedId'
import type { IngredientMeasurement, NutritionEvidence } from '../records/recordContents'

type Fact = Pick<
  NutritionEvidence | IngredientMeasurement,
  'kind' | 'sourceRevisionId' | 'ingredientId'
>

/**
 * The record with the food or the weight of an ingredient. Two devices that look at the same time make
 * the same one: then the server takes one change, and refuses the other.
 */
export function ingredientFactId({ kind, sourceRevisionId, ingredientId }: Fact): string {
  const subject = kind === 'nutrition_evidence' ? 'food' : 'weight'
  return derivedId(`fendles:recipe-${subject}:${sourceRevisionId}:${ingredientId}`)
}
