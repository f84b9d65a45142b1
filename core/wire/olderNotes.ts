import { z } from 'zod'

/** Why a run stopped before its end. */
const stopReasonSchema = z.enum([
  'declined',
  'not_confirmed',
  'pipeline_disabled',
  'stalled',
  'batch_cap',
  'insufficient_credits',
  'never_started',
])

export type StopReason = z.infer<typeof stopReasonSchema>

const count = z
  .number()
  .catch(0)
  .transform((number) => Math.max(0, Math.floor(number)))
const money = z.number().catch(0)

/** What the first few notes cost, and so the rest. */
const estimateSchema = z.object({
  sampleSize: count,
  sampleCostUsd: money,
  remaining: count,
  /** Null when nobody can tell. */
  projectedRemainingUsd: z.number().nullable(),
  /** Why not: "pricing_unknown" or "no_billed_sample". */
  unknownReason: z.string().nullable().catch(null),
  /** What one run may cost at most. */
  ceilingUsd: money,
})

export type CostEstimate = z.infer<typeof estimateSchema>

const summarySchema = z.object({
  phase: z.enum(['sampling', 'awaiting_confirmation', 'running', 'done', 'stopped']),
  stopReason: stopReasonSchema.nullable().catch(null),
  estimate: estimateSchema.nullable().catch(null),
  /** Null where nobody counts any. */
  creditsRemaining: z.number().nullable().catch(null),
  /** How many notes there were to read. */
  eligibleAtStart: count,
  processed: count,
  understood: count,
  /** Pictures and videos that the server keeps. */
  storedMedia: count,
  postsGone: count,
  failedItems: count,
  /** Whether `spentUsd` is all that was spent. */
  spendKnown: z.boolean().catch(false),
  spentUsd: money,
})

export type OlderNotesSummary = z.infer<typeof summarySchema>

/** One time that the server reads links of notes from before anybody could. */
export const olderNotesRunSchema = z.object({
  id: z.string(),
  status: z.string(),
  finishedAt: z.string().nullable(),
  /** Null where it can't be understood. */
  summary: summarySchema.nullable().catch(null),
})

export type OlderNotesRun = z.infer<typeof olderNotesRunSchema>

export const olderNotesAnswerSchema = z.object({ goAhead: z.boolean() })
