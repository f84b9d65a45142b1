import { z } from 'zod'
import { accountIdSchema } from '../ids/recordId'

/**
 * Everyone who will see this change, as far as the person knows. If anybody else would see it, the server refuses the
 * change. Older apps don't send this.
 */
export const toldSchema = z.array(accountIdSchema).max(1000).optional()

const affectedPersonSchema = z.object({
  userId: accountIdSchema,
  name: z.string().nullable(),
  notes: z.int().nonnegative(),
  fendles: z.int().nonnegative(),
})

export const OTHERS_WOULD_SEE_CODE = 'others_would_see'

/**
 * Sent when the server refuses a change, because more people would gain access than the person was
 * told. `people` lists everyone who would gain access.
 */
export const othersWouldSeeSchema = z.object({
  error: z.literal(OTHERS_WOULD_SEE_CODE),
  /** For apps that don't handle this error. */
  message: z.string(),
  people: z.array(affectedPersonSchema),
})

export type OthersWouldSee = z.infer<typeof othersWouldSeeSchema>
