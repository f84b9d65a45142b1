import { z } from 'zod'
import { idSchema, thingIdSchema } from '../ids/recordId'

/** A task or thing that went with a note, and didn't come back with it by itself. */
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
  /** The words of the note that it was found in. */
  anchorText: z.string().nullable(),
  /** Null while the thing itself is still saved. */
  entityDeleted: z.string().nullable(),
  linkDeleted: z.string().nullable(),
  /** The person deleted it by itself, later than the note: that stands. */
  newerDeletion: z.boolean().nullable(),
  /** Changes with anything above, so that nobody chooses by what is no longer true. */
  version: z.string().length(64),
})

export type RestoreCandidate = z.infer<typeof restoreCandidateSchema>

const restoreReviewSchema = z.object({
  reviewId: idSchema,
  candidates: z.array(restoreCandidateSchema),
})

export type RestoreReview = z.infer<typeof restoreReviewSchema>

export const restoreReviewResponseSchema = z.object({ review: restoreReviewSchema.nullable() })

/** One choice for each candidate. */
export const restoreChoicesRequestSchema = z.object({
  reviewId: idSchema,
  choices: z.array(
    z.object({ id: thingIdSchema, version: z.string().length(64), restore: z.boolean() }),
  ),
})

export type RestoreChoices = z.infer<typeof restoreChoicesRequestSchema>

export const restoreChoicesResponseSchema = z.object({ restored: z.array(thingIdSchema) })

/** The `code` of a refusal: what there is to choose from has changed, so it has to be read again. */
export const RESTORE_REVIEW_CHANGED_CODE = 'review_changed'
