import { z } from 'zod'

const stopReasonSchema = z.enum([
  'declined',
  'not_confirmed',
  'pipeline_disabled',
  'stalled',
  'batch_cap',
  'insufficient_credits',
  'never_started',
])

/** The server reads notes in batches of this size. After the first one, it asks whether to continue. */
export const OLDER_NOTES_BATCH_SIZE = 5

export type StopReason = z.infer<typeof stopReasonSchema>

const count = z
  .number()
  .catch(0)
  .transform((number) => Math.max(0, Math.floor(number)))
const money = z.number().catch(0)

/** The estimated cost of the remaining notes, based on the first few. */
const estimateSchema = z.object({
  sampleSize: count,
  sampleCostUsd: money,
  remaining: count,
  projectedRemainingUsd: z.number().nullable(),
  /** Why there is no estimate: "pricing_unknown" or "no_billed_sample". */
  unknownReason: z.string().nullable().catch(null),
  /** A run stops when it has cost this much, if the model's price is known. */
  ceilingUsd: money,
})

export type CostEstimate = z.infer<typeof estimateSchema>

const summarySchema = z.object({
  phase: z.enum(['sampling', 'awaiting_confirmation', 'running', 'done', 'stopped']),
  stopReason: stopReasonSchema.nullable().catch(null),
  estimate: estimateSchema.nullable().catch(null),
  /** Null if unknown, as on servers that have no credits. */
  creditsRemaining: z.number().nullable().catch(null),
  eligibleAtStart: count,
  processed: count,
  understood: count,
  /** Images and videos stored on the server. */
  storedMedia: count,
  postsGone: count,
  failedItems: count,
  /** Whether `spentUsd` is the complete cost. */
  spendKnown: z.boolean().catch(false),
  spentUsd: money,
})

export type OlderNotesSummary = z.infer<typeof summarySchema>

/** A run in which the server reads links it has never read, such as those in imported notes. */
export const olderNotesRunSchema = z.object({
  id: z.string(),
  status: z.string(),
  finishedAt: z.string().nullable(),
  summary: summarySchema.nullable().catch(null),
})

export type OlderNotesRun = z.infer<typeof olderNotesRunSchema>

export const olderNotesAnswerSchema = z.object({ goAhead: z.boolean() })
