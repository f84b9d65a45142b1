import { z } from 'zod'
import { noteIdSchema } from '../ids/recordId'

export const refileRequestSchema = z.object({ itemIds: z.array(noteIdSchema).min(1).max(50) })

/** What became of a loose note that the person asked to have filed. */
const refileResultSchema = z.object({
  itemId: noteIdSchema,
  /** "filed", "already_filed", or a word for why it is still loose. */
  outcome: z.string(),
  fendleName: z.string().nullable(),
  /** For the person. */
  reason: z.string().nullable(),
})

export type RefileResult = z.infer<typeof refileResultSchema>

export const refileResponseSchema = z.object({ results: z.array(refileResultSchema) })
