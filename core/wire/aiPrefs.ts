import { z } from 'zod'

export const aiPrefsResponseSchema = z.object({
  aiSuggestSubcategories: z.boolean(),
  aiConfirmBeforeFiling: z.boolean(),
  chatTurnPushEnabled: z.boolean(),
})

export type AiPrefs = z.infer<typeof aiPrefsResponseSchema>

export const updateAiPrefsRequestSchema = aiPrefsResponseSchema
  .partial()
  .refine(
    (prefs) => Object.values(prefs).some((value) => value !== undefined),
    `provide at least one of: ${Object.keys(aiPrefsResponseSchema.shape).join(', ')}`,
  )
