import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { assignedBySchema } from './payloads/notePayloads'

/** What the delete of a fendle changed, for the server to put it back. */
export const restoreCategoryBodySchema = z.object({
  childIds: z.array(idSchema),
  memberships: z.array(z.object({ itemId: idSchema, assignedBy: assignedBySchema })),
  inboxRemovals: z.array(z.object({ itemId: idSchema, inboxId: idSchema })),
  entityFiles: z.array(z.object({ entityId: idSchema, assignedBy: assignedBySchema })),
})

export type RestoreCategoryBody = z.infer<typeof restoreCategoryBodySchema>

/** The `error` of a refused put-back; its `code` says what stands in the way. */
export const RESTORE_CONFLICT_ERROR = 'restore_conflict'

export const restoreCategoryConflictCodeSchema = z.enum([
  'fendle-back',
  'fendle-gone',
  'parent-gone',
  'child-moved',
  'name-taken',
])

export type RestoreCategoryConflictCode = z.infer<typeof restoreCategoryConflictCodeSchema>
