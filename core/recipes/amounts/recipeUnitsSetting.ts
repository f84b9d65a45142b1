import { z } from 'zod'

/** The unit system for reading recipes. "original" leaves each recipe as it is. */
export const recipeUnitsSettingSchema = z.enum(['metric', 'us', 'original'])

export type RecipeUnits = z.infer<typeof recipeUnitsSettingSchema>
