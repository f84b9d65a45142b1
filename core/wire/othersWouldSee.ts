import { z } from 'zod'
import { accountIdSchema } from '../ids/recordId'

/**
 * The people of whom the person was told that they will see what a change shows them. Whoever else
 * would see something stops the change. Older apps don't say.
 */
export const toldSchema = z.array(accountIdSchema).max(1000).optional()

const sightSchema = z.object({
  userId: accountIdSchema,
  name: z.string().nullable(),
  notes: z.int().nonnegative(),
  fendles: z.int().nonnegative(),
})

export const OTHERS_WOULD_SEE_CODE = 'others_would_see'

/** Nothing was changed, as these people would see something that the person wasn't told of. */
export const othersWouldSeeSchema = z.object({
  error: z.literal(OTHERS_WOULD_SEE_CODE),
  /** For apps that know nothing of this. */
  message: z.string(),
  people: z.array(sightSchema),
})

export type OthersWouldSee = z.infer<typeof othersWouldSeeSchema>
