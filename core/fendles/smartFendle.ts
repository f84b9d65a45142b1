import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { entityKindSchema } from '../things/thingKinds'
import { timestampSchema } from '../wire/timestamp'

/**
 * Which notes a smart fendle finds; each filter narrows the list. Filters of a newer build must
 * fail to read: leaving one out would show notes that don't belong.
 */
export const smartFendleFiltersSchema = z.strictObject({
  /** Words of the title or the text. */
  text: z.string().trim().min(1).optional(),
  /** On any of these fendles. */
  fendleIds: z.array(idSchema).min(1).optional(),
  /** Linked with a thing of any of these kinds. */
  thingKinds: z.array(entityKindSchema).min(1).optional(),
  hasOpenTask: z.literal(true).optional(),
  savedAfter: timestampSchema.optional(),
  savedBefore: timestampSchema.optional(),
})

export type SmartFendleFilters = z.infer<typeof smartFendleFiltersSchema>

export const smartFendlePatchSchema = z
  .object({ name: z.string().trim().min(1), filters: smartFendleFiltersSchema })
  .partial()
