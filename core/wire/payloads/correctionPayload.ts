import { z } from 'zod'
import { fendleIdSchema, noteIdSchema } from '../../ids/recordId'
import { timestampSchema } from '../timestamp'

const categoriesCorrectionValueSchema = z.array(fendleIdSchema)

const dueAtCorrectionValueSchema = z.object({
  dueAt: timestampSchema.nullable(),
  dueAllDay: z.boolean().optional(),
})

const locationCorrectionValueSchema = z.object({
  lat: z.number().nullable(),
  lng: z.number().nullable(),
  placeLabel: z.string().nullable(),
})

const note = { itemId: noteIdSchema, itemContent: z.string() }

/** What the person decided about a note's fendles, date or place. */
export const correctionPayloadSchema = z.discriminatedUnion('field', [
  z.object({
    ...note,
    field: z.literal('categories'),
    oldValue: categoriesCorrectionValueSchema,
    newValue: categoriesCorrectionValueSchema,
    /**
     * The fendles that the person took the note off, as far as the server knew that it was on them. If another device
     * has moved the note off one of them since, the server refuses the move. Older apps send all of `oldValue`, and
     * so do all apps for other people's notes.
     */
    expectedCategoryIds: z.array(fendleIdSchema).optional(),
    expectedMembershipRevision: z.int().nonnegative().optional(),
  }),
  z.object({
    ...note,
    field: z.literal('due_at'),
    oldValue: dueAtCorrectionValueSchema,
    newValue: dueAtCorrectionValueSchema,
  }),
  z.object({
    ...note,
    field: z.literal('location'),
    oldValue: locationCorrectionValueSchema,
    newValue: locationCorrectionValueSchema,
  }),
  z.object({
    ...note,
    field: z.enum(['confirm', 'skip_confirm']),
    oldValue: z.null(),
    newValue: z.null(),
  }),
])
