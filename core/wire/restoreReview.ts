import { z } from 'zod'
import { idSchema, thingIdSchema } from '../ids/recordId'

/** A task or thing that was linked to a restored note. The person chooses whether to restore it too. */
const restoreCandidateSchema = z.object({
  id: thingIdSchema,
  name: z.string(),
  kind: z.string(),
  state: z.string().nullable(),
  stateAt: z.string().nullable(),
  dueOn: z.string().nullable(),
  dueTime: z.string().nullable(),
  dueZone: z.string().nullable(),
  parentId: z.string().nullable(),
  parentName: z.string().nullable(),
  recurrence: z.string().nullable(),
  remind: z.string().nullable(),
  attributes: z.unknown(),
  /** The words in the note that stand for the task or thing. */
  anchorText: z.string().nullable(),
  /** When the thing itself was deleted. Null if it still exists. */
  entityDeleted: z.string().nullable(),
  linkDeleted: z.string().nullable(),
  /** Whether the thing was deleted after the note. If so, it can't be restored with the note. */
  newerDeletion: z.boolean().nullable(),
  /** A hash of everything above. It ensures that a choice is based on current data. */
  version: z.string().length(64),
})

export type RestoreCandidate = z.infer<typeof restoreCandidateSchema>

const restoreReviewSchema = z.object({
  reviewId: idSchema,
  candidates: z.array(restoreCandidateSchema),
})

export type RestoreReview = z.infer<typeof restoreReviewSchema>

export const restoreReviewResponseSchema = z.object({ review: restoreReviewSchema.nullable() })

/** Candidates without a choice are not restored, and not offered again. */
export const restoreChoicesRequestSchema = z.object({
  reviewId: idSchema,
  choices: z.array(
    z.object({ id: thingIdSchema, version: z.string().length(64), restore: z.boolean() }),
  ),
})

export type RestoreChoices = z.infer<typeof restoreChoicesRequestSchema>

export const restoreChoicesResponseSchema = z.object({ restored: z.array(thingIdSchema) })

/** The `code` of the refusal if the candidates have changed. The app must load them again. */
export const RESTORE_REVIEW_CHANGED_CODE = 'review_changed'
