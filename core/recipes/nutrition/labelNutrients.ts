/** What a food label lists beyond energy, protein, carbohydrates and fat, in its order. */
export const LABEL_NUTRIENTS = [
  'saturatedFat',
  'cholesterol',
  'sodium',
  'fiber',
  'sugars',
  'calcium',
  'iron',
  'potassium',
] as const

export type LabelNutrient = (typeof LABEL_NUTRIENTS)[number]
