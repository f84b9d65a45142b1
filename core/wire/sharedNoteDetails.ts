import { z } from 'zod'
import { accountIdSchema, idSchema, noteIdSchema } from '../ids/recordId'
import { noteAccessSummarySchema } from './noteAccess'

/** The two lists of a shared note's files; also a part of their addresses. */
export const originalKindSchema = z.enum(['attachments', 'recordings'])

export type OriginalKind = z.infer<typeof originalKindSchema>

/** The hash of a file's bytes. Devices also name the file by it. */
const byteVersionSchema = z.string().regex(/^\w+$/)

const size = z.number().nonnegative().nullable()

/** A file of a shared note as its owner added it. */
const sharedOriginalSchema = z.object({
  id: idSchema,
  /** Null as long as the server doesn't have the bytes. */
  byteVersion: byteVersionSchema.nullable(),
  /** Where its bytes are on the server; null as long as they aren't. */
  contentUrl: z.string().startsWith('/').nullable(),
  filename: z.string().nullable(),
  mime: z.string(),
  byteSize: size,
  width: size,
  height: size,
  durationMs: size,
  /** Put among the words, and gone from the note once they don't have it. Missing for sounds. */
  inline: z.boolean().optional(),
})

export type SharedOriginal = z.infer<typeof sharedOriginalSchema>

/** The json column `details` of `shared_note_details`. */
export const sharedOriginalsSchema = z.object({
  attachments: z.array(sharedOriginalSchema),
  recordings: z.array(sharedOriginalSchema),
})

export type SharedOriginals = z.infer<typeof sharedOriginalsSchema>

/** What a device is told before it loads a file. The bytes follow at `contentUrl`, with If-Match. */
export const preparedOriginalSchema = z.object({
  noteId: noteIdSchema,
  ownerId: accountIdSchema,
  accessRevision: noteAccessSummarySchema.shape.accessRevision,
  original: z.object({
    kind: originalKindSchema,
    id: idSchema,
    byteVersion: byteVersionSchema,
    byteSize: z.int().nonnegative(),
    mime: z.string(),
    contentUrl: z.string().startsWith('/'),
  }),
})

export type PreparedOriginal = z.infer<typeof preparedOriginalSchema>
