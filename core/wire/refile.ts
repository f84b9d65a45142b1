import { z } from 'zod'
import { noteIdSchema } from '../ids/recordId'

export const refileRequestSchema = z.object({ itemIds: z.array(noteIdSchema).min(1).max(50) })

/** The result of filing a note at the person's request. */
const refileResultSchema = z.object({
  itemId: noteIdSchema,
  /** "filed", "already_filed", or the reason why it wasn't filed. */
  outcome: z.string(),
  fendleName: z.string().nullable(),
  /** A sentence for the person. */
  reason: z.string().nullable(),
})

export type RefileResult = z.infer<typeof refileResultSchema>

export const refileResponseSchema = z.object({ results: z.array(refileResultSchema) })
