import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { FENDLE_DESCRIPTION_MAX_LENGTH, NAME_MAX_LENGTH } from '../limits/limits'

/** Name and description as shown on screen, which may not be saved yet. */
export const fillFendleRequestSchema = z.object({
  name: z.string().max(NAME_MAX_LENGTH),
  description: z.string().max(FENDLE_DESCRIPTION_MAX_LENGTH).nullable().default(null),
})

export type FillFendleRequest = z.input<typeof fillFendleRequestSchema>

/** The result of searching for notes that belong on a fendle. */
export const fillFendleResponseSchema = z.object({
  proposed: z.boolean(),
  changeSetId: idSchema.nullable(),
  /** How many questions a model was asked, and how many it failed to answer. */
  requests: z.int(),
  failedRequests: z.int(),
  considered: z.int(),
  /** "no_fendle_text": the fendle's text is too general to find notes. */
  skipped: z.enum(['no_key', 'lookup_failed', 'no_fendle_text']).optional(),
  refused: z.literal('invalid_ref').optional(),
})

export type FillFendleResponse = z.infer<typeof fillFendleResponseSchema>
