import { z } from 'zod'

/**
 * Which fendles a device showed a note on while the person added something to it: the note's `membership_revision` at
 * the first and the last of these changes. Lets the server keep private what was added while the note was shown as
 * private (`keepPrivate`). Older apps don't send it.
 */
export const knownMembershipSchema = z.object({
  first: z.int(),
  last: z.int(),
  /** The revision at each of these changes. If it is missing, the note may have been private at any time in between. */
  all: z.array(z.int()).optional(),
})

export type KnownMembership = z.infer<typeof knownMembershipSchema>
