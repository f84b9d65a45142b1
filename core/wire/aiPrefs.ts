import { z } from 'zod'
import { someFieldsOf } from './someFieldsOf'

export const aiPrefsSchema = z.object({
  aiSuggestSubcategories: z.boolean(),
  aiConfirmBeforeFiling: z.boolean(),
  chatTurnPushEnabled: z.boolean(),
})

export type AiPrefs = z.infer<typeof aiPrefsSchema>

export const updateAiPrefsRequestSchema = someFieldsOf(aiPrefsSchema)
