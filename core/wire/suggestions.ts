import { z } from 'zod'
import { accountIdSchema, fendleIdSchema, idSchema, noteIdSchema } from '../ids/recordId'
import { suggestionStatusSchema } from './payloads/decisionPayloads'
import { rowTimes } from './rowTimes'
import { timestampSchema } from './timestamp'

const deleteReasonSchema = z.enum(['duplicate', 'stale', 'low_value'])

export const deleteSuggestionSchema = z.object({
  id: idSchema,
  userId: accountIdSchema,
  itemId: noteIdSchema,
  relatedItemId: noteIdSchema.nullable().default(null),
  reason: deleteReasonSchema,
  detail: z.string().nullable().default(null),
  /** "capture" if it was found when a note was saved, "sweep" if the whole library was searched. */
  source: z.enum(['sweep', 'capture']),
  status: suggestionStatusSchema,
  ...rowTimes,
})

export const deleteDecisionOpPayloadSchema = z.object({ status: suggestionStatusSchema })

/** The candidate is merged into the primary note. */
export const mergeSuggestionSchema = z.object({
  id: idSchema,
  userId: accountIdSchema,
  primaryItemId: noteIdSchema,
  candidateItemId: noteIdSchema,
  similarity: z.number(),
  source: z.enum(['capture', 'sweep']),
  status: suggestionStatusSchema,
  draftTitle: z.string().nullable().optional(),
  draftContent: z.string().nullable().optional(),
  draftedAt: timestampSchema.nullable().optional(),
  ...rowTimes,
})

export const mergeDecisionOpPayloadSchema = z.object({ status: suggestionStatusSchema })

const acceptedMergeSchema = z.object({
  id: idSchema,
  foldedTitle: z.string(),
  intoTitle: z.string(),
  /** The name of the merged note's first fendle. Older servers don't send it. */
  fendle: z.string().nullish(),
  acceptedAt: timestampSchema,
  undoneAt: timestampSchema.nullable(),
  undoable: z.boolean(),
})

export type AcceptedMerge = z.infer<typeof acceptedMergeSchema>

export const acceptedMergesResponseSchema = z.object({ merges: z.array(acceptedMergeSchema) })

/** "reset" makes a suggestion visible again. There is no "accepted": the app files the note instead. */
const fendleSuggestionDecisionSchema = z.enum(['dismissed', 'reset'])

export const fendleSuggestionDecisionOpPayloadSchema = z.object({
  categoryId: fendleIdSchema,
  decision: fendleSuggestionDecisionSchema,
})
