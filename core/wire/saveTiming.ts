import { z } from 'zod'
import { noteIdSchema } from '../ids/recordId'

export const saveTimingKindSchema = z.enum(['text', 'link', 'photo', 'voice'])
const saveTimingOutcomeSchema = z.enum(['filed', 'needs_review', 'failed'])
const saveTimingSourceSchema = z.enum(['app', 'share', 'voice', 'import'])

/** How long it took from saving a note until the app showed the result of filing it. */
export const saveTimingReportSchema = z.object({
  itemId: noteIdSchema,
  phoneMs: z.int().min(0).max(3_600_000),
  outcome: saveTimingOutcomeSchema,
  source: saveTimingSourceSchema,
  /** Whether the app stayed in the foreground the whole time. */
  foreground: z.boolean(),
  appVersion: z.string().min(1).max(40).optional(),
})

export type SaveTimingReport = z.infer<typeof saveTimingReportSchema>
