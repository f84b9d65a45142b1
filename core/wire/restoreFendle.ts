import { z } from 'zod'
import { fendleIdSchema, noteIdSchema, thingIdSchema } from '../ids/recordId'
import { assignedBySchema } from '../schema/assignedBy'
import { toldSchema } from './othersWouldSee'

/** What the delete of a fendle changed, for the server to put it back. */
export const restoreFendleBodySchema = z.object({
  childIds: z.array(fendleIdSchema),
  /** What they were called in it: some got another name beside the fendles that they moved to. */
  childNames: z.record(fendleIdSchema, z.string()),
  memberships: z.array(z.object({ itemId: noteIdSchema, assignedBy: assignedBySchema })),
  inboxRemovals: z.array(z.object({ itemId: noteIdSchema, inboxId: fendleIdSchema })),
  entityFiles: z.array(z.object({ entityId: thingIdSchema, assignedBy: assignedBySchema })),
})

export type RestoreFendleBody = z.infer<typeof restoreFendleBodySchema>

export const restoreFendleRequestSchema = restoreFendleBodySchema.extend({ told: toldSchema })

/** The `error` of a refused put-back; its `code` says what stands in the way. */
export const RESTORE_CONFLICT_ERROR = 'restore_conflict'

export const restoreFendleConflictCodeSchema = z.enum([
  'fendle-back',
  'fendle-gone',
  'parent-gone',
  'child-moved',
  'too-deep',
  'name-taken',
])

/** For a fendle that was deleted on another device: it comes back by itself. */
export const NOTHING_TO_RESTORE: RestoreFendleBody = {
  childIds: [],
  childNames: {},
  memberships: [],
  inboxRemovals: [],
  entityFiles: [],
}

export type RestoreFendleConflictCode = z.infer<typeof restoreFendleConflictCodeSchema>
