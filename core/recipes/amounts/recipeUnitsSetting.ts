import { z } from 'zod'

/** What a person reads recipes in; "original" is as each recipe has it. */
export const recipeUnitsSettingSchema = z.enum(['metric', 'us', 'original'])

export type RecipeUnits = z.infer<typeof recipeUnitsSettingSchema>
