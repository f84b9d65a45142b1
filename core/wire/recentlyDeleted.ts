import { z } from 'zod'
import { fendleIdSchema, noteIdSchema } from '../ids/recordId'
import { timestampSchema } from './timestamp'

export const RECENTLY_DELETED_DAYS = 30
/**
 * How long a file is kept after it was cut from its note's text. Longer than deleted notes, because a device that was
 * offline may have pasted it somewhere else.
 */
export const CUT_FILE_DAYS = 90
export const RECENTLY_DELETED_PAGE = 200
const RECENTLY_DELETED_EXCERPT_MAX = 4000
export const RECENTLY_DELETED_EXCERPT_DEFAULT = 300

/** The deletion time and id of the last row on the page. */
export const recentlyDeletedCursorSchema = z
  .string()
  .regex(/^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(\.\d{1,6})?Z_[0-9a-fA-F-]{36}$/)

export const recentlyDeletedQuerySchema = z.object({
  excerptChars: z.coerce.number().int().min(1).max(RECENTLY_DELETED_EXCERPT_MAX).optional(),
  notesBefore: recentlyDeletedCursorSchema.optional(),
  fendlesBefore: recentlyDeletedCursorSchema.optional(),
})

const recentlyDeletedNoteSchema = z.object({
  id: noteIdSchema,
  title: z.string().nullable(),
  excerpt: z.string(),
  excerptCut: z.boolean().default(false),
  sourceUrl: z.string().nullable().default(null),
  /** Details of the linked page, as stored JSON. */
  enrichment: z.string().nullable().default(null),
  /** The length of the recording, for notes without text. */
  recordedMs: z.number().nullable().default(null),
  deletedAt: timestampSchema,
  fendleNames: z.array(z.string()),
  /** How many sub-notes were deleted with the note, and are restored with it. */
  subNotes: z.number().int().default(0),
})

export type RecentlyDeletedNote = z.infer<typeof recentlyDeletedNoteSchema>

const recentlyDeletedFendleSchema = z.object({
  id: fendleIdSchema,
  name: z.string(),
  parentName: z.string().nullable(),
  deletedAt: timestampSchema,
})

export type RecentlyDeletedFendle = z.infer<typeof recentlyDeletedFendleSchema>

export const recentlyDeletedResponseSchema = z.object({
  notes: z.array(recentlyDeletedNoteSchema),
  fendles: z.array(recentlyDeletedFendleSchema),
  moreNotes: z.boolean(),
  notesCursor: z.string().nullable().default(null),
  moreFendles: z.boolean().default(false),
  fendlesCursor: z.string().nullable().default(null),
  since: timestampSchema,
})

export type RecentlyDeletedResponse = z.infer<typeof recentlyDeletedResponseSchema>
