import { z } from 'zod'
import { fendleIdSchema, noteIdSchema, thingIdSchema } from '../ids/recordId'
import { assignedBySchema } from '../schema/assignedBy'
import { toldSchema } from './othersWouldSee'

/** What deleting a fendle changed, which the server needs to restore it. */
export const restoreFendleBodySchema = z.object({
  childIds: z.array(fendleIdSchema),
  /** The original names of its children. Some were renamed when they moved next to a fendle of the same name. */
  childNames: z.record(fendleIdSchema, z.string()),
  memberships: z.array(z.object({ itemId: noteIdSchema, assignedBy: assignedBySchema })),
  /** Notes that moved to the Inbox because they were on no other fendle. The restore takes them off it again. */
  inboxRemovals: z.array(z.object({ itemId: noteIdSchema, inboxId: fendleIdSchema })),
  entityFiles: z.array(z.object({ entityId: thingIdSchema, assignedBy: assignedBySchema })),
})

export type RestoreFendleBody = z.infer<typeof restoreFendleBodySchema>

export const restoreFendleRequestSchema = restoreFendleBodySchema.extend({ told: toldSchema })

export const restoreFendleResponseSchema = z.object({
  /** Whether the fendle was shared until it was deleted, and isn't any more. */
  isUnshared: z.boolean().default(false),
})

/** The `error` of a refused restore. Its `code` gives the reason. */
export const RESTORE_CONFLICT_ERROR = 'restore_conflict'

export const restoreFendleConflictCodeSchema = z.enum([
  'fendle-back',
  'fendle-gone',
  'parent-gone',
  'child-moved',
  'too-deep',
  'name-taken',
])

/** Sent by devices that didn't delete the fendle, because they don't know what it contained. */
export const NO_CONTENTS: RestoreFendleBody = {
  childIds: [],
  childNames: {},
  memberships: [],
  inboxRemovals: [],
  entityFiles: [],
}

export type RestoreFendleConflictCode = z.infer<typeof restoreFendleConflictCodeSchema>
