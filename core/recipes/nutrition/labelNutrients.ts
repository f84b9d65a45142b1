/** The nutrients on a food label besides energy, protein, carbohydrates and fat, in label order. */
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
