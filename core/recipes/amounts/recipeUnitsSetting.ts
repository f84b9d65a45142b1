import { z } from 'zod'

/** "original" leaves each recipe in its own units. */
export const recipeUnitsSettingSchema = z.enum(['metric', 'us', 'original'])

export type RecipeUnits = z.infer<typeof recipeUnitsSettingSchema>
