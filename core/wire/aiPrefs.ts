import { z } from 'zod'

export const aiPrefsSchema = z.object({
  aiSuggestSubcategories: z.boolean(),
  aiConfirmBeforeFiling: z.boolean(),
  chatTurnPushEnabled: z.boolean(),
})

export type AiPrefs = z.infer<typeof aiPrefsSchema>

export const updateAiPrefsRequestSchema = aiPrefsSchema
  .partial()
  .refine(
    (prefs) => Object.values(prefs).some((value) => value !== undefined),
    `provide at least one of: ${Object.keys(aiPrefsSchema.shape).join(', ')}`,
  )
