import { z } from 'zod'
import { FENDLE_DESCRIPTION_MAX_LENGTH, NAME_MAX_LENGTH } from '../ids/limits'
import { idSchema } from '../ids/recordId'

/** The name and description as the person sees them, perhaps not saved yet. */
export const fillFendleRequestSchema = z.object({
  name: z.string().max(NAME_MAX_LENGTH),
  description: z.string().max(FENDLE_DESCRIPTION_MAX_LENGTH).nullable().default(null),
})

export type FillFendleRequest = z.input<typeof fillFendleRequestSchema>

/** What came of looking for notes that belong on a fendle. */
export const fillFendleResponseSchema = z.object({
  /** Whether there is a change set to look over. */
  proposed: z.boolean(),
  changeSetId: idSchema.nullable(),
  /** How many questions a model was asked, and how many of them it didn't answer. */
  requests: z.int(),
  failedRequests: z.int(),
  /** How many notes were looked at. */
  considered: z.int(),
  /** A name of small words alone finds nothing. */
  skipped: z.enum(['no_key', 'lookup_failed', 'no_fendle_text']).optional(),
  refused: z.literal('invalid_ref').optional(),
})

export type FillFendleResponse = z.infer<typeof fillFendleResponseSchema>
