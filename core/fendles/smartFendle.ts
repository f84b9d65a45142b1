import { z } from 'zod'
import { fendleIdSchema } from '../ids/recordId'
import { thingKindSchema } from '../things/thingKinds'
import { timestampSchema } from '../wire/timestamp'

/**
 * Which notes a smart fendle finds; each filter narrows the list. Filters of a newer build must
 * fail to read: leaving one out would show notes that don't belong.
 */
export const smartFendleFiltersSchema = z.strictObject({
  /** Words of the title or the text. */
  text: z.string().trim().min(1).optional(),
  /** On any of these fendles. */
  fendleIds: z.array(fendleIdSchema).min(1).optional(),
  /** Linked with a thing of any of these kinds. */
  thingKinds: z.array(thingKindSchema).min(1).optional(),
  hasOpenTask: z.literal(true).optional(),
  savedAfter: timestampSchema.optional(),
  savedBefore: timestampSchema.optional(),
})

export type SmartFendleFilters = z.infer<typeof smartFendleFiltersSchema>
