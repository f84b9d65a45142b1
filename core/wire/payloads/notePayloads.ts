import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { timestampSchema } from '../timestamp'

export const itemStatusSchema = z.enum(['open', 'done', 'archived'])

/**
 * The fields of a note that changed; none at all brings a deleted note back. `contentBase` and
 * `titleBase` are the words that the person started from, so that the server can merge.
 */
export const notePatchSchema = z
  .object({
    content: z.string(),
    contentBase: z.string(),
    title: z.string().nullable(),
    titleBase: z.string().nullable(),
    source: z.string(),
    status: itemStatusSchema,
    pinnedAt: timestampSchema.nullable(),
    dueAt: timestampSchema.nullable(),
    dueAllDay: z.boolean(),
    scheduledFor: timestampSchema.nullable(),
    endsAt: timestampSchema.nullable(),
    parentItemId: idSchema.nullable(),
    machineTextHash: z.string().nullable(),
    /** The words follow as updates of the note's document. */
    initialDocument: z.literal(true),
    classifyAfterSave: z.literal(true),
    sharedText: z.string(),
  })
  .partial()

/** Who filed a note or a thing on a fendle. */
export const assignedBySchema = z.enum(['user', 'llm'])

export const filingPayloadSchema = z.object({
  categoryId: idSchema,
  assignedBy: assignedBySchema.optional(),
})

/** What the person last saw of a shared note: the state of its document, as base64. */
export const noteLookPayloadSchema = z.object({ state: z.base64(), lookedAt: timestampSchema })
