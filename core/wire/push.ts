import { z } from 'zod'
import { fendleIdSchema, idSchema } from '../ids/recordId'
import { SYNC_PUSH_MAX_OPS } from '../limits/limits'
import { outboxOpSchema } from './operations'
import { remoteTaskActionSchema, taskDocumentReceiptSchema } from './taskReceipts'

export const pushRequestSchema = z.object({
  ops: z.array(outboxOpSchema).max(SYNC_PUSH_MAX_OPS),
})

/** The result of filing a new note during the push. Our server files notes later and omits this. */
const noteFilingSchema = z.object({
  fendleIds: z.array(fendleIdSchema).default([]),
  fendlePaths: z.array(z.string()).default([]),
  title: z.string().nullable(),
  dueAt: z.string().nullable(),
  dueAllDay: z.boolean().nullable(),
  recurrence: z.string().nullable(),
  confidence: z.number(),
  isGuess: z.boolean(),
  /** A suggestion for a new fendle. */
  newFendle: z
    .object({
      parentPath: z.string(),
      parentId: fendleIdSchema.nullable().default(null),
      name: z.string(),
      description: z.string(),
    })
    .nullable(),
  things: z
    .array(
      z.object({
        kind: z.string(),
        name: z.string(),
        surfaceText: z.string(),
        lookup: z.string(),
      }),
    )
    .default([]),
  intent: z.string(),
  /** A more thorough analysis will follow. */
  phaseTwo: z.boolean(),
})

const pushResultSchema = z.object({
  opId: idSchema,
  /** "stale": the row has been changed elsewhere since, so the server kept its version. */
  result: z.enum(['applied', 'stale', 'error']),
  code: z.string().optional(),
  message: z.string().optional(),
  /** The id of the row that the server keeps instead of the pushed one. */
  canonicalId: idSchema.optional(),
  membershipRevision: z.int().nonnegative().optional(),
  currentCategoryIds: z.array(fendleIdSchema).optional(),
  taskDocuments: z.array(taskDocumentReceiptSchema).optional(),
  taskActions: z.array(remoteTaskActionSchema).optional(),
  filing: noteFilingSchema.optional(),
})

export type PushResult = z.infer<typeof pushResultSchema>

/** One result for each operation, in any order. */
export const pushResponseSchema = z.object({ results: z.array(pushResultSchema) })
