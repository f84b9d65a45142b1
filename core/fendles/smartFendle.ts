import { z } from 'zod'
import { fendleIdSchema } from '../ids/recordId'
import { thingKindSchema } from '../things/thingKinds'
import { timestampSchema } from '../wire/timestamp'

/**
 * The filters of a smart fendle. A note must match all of them. Filters from a newer version must fail to parse:
 * ignoring one would show notes that don't belong.
 */
export const smartFendleFiltersSchema = z.strictObject({
  /** Words in the title or text. */
  text: z.string().trim().min(1).optional(),
  /** On any of these fendles, or on a fendle inside them. */
  fendleIds: z.array(fendleIdSchema).min(1).optional(),
  /** Linked to a thing of any of these kinds. */
  thingKinds: z.array(thingKindSchema).min(1).optional(),
  hasOpenTask: z.literal(true).optional(),
  savedAfter: timestampSchema.optional(),
  savedBefore: timestampSchema.optional(),
})

export type SmartFendleFilters = z.infer<typeof smartFendleFiltersSchema>
