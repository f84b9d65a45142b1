import { z } from 'zod'
import { accountIdSchema, idSchema, noteIdSchema } from '../ids/recordId'
import { attachmentKindSchema, attachmentMimeSchema } from './attachments'
import { noteAccessSummarySchema } from './noteAccess'

/** These two names are also part of URLs. */
export const originalKindSchema = z.enum(['attachments', 'recordings'])

export type OriginalKind = z.infer<typeof originalKindSchema>

/** The hash of a file's content. Devices also use it in the file's name. */
const byteVersionSchema = z.string().regex(/^\w+$/)

const measure = z.number().nonnegative().nullable()

/** A file in a shared note, as its owner added it. */
const sharedOriginalSchema = z.object({
  id: idSchema,
  /** Null until the file has been uploaded, like `contentUrl`. */
  byteVersion: byteVersionSchema.nullable(),
  contentUrl: z.string().startsWith('/').nullable(),
  filename: z.string().nullable(),
  mime: z.string(),
  byteSize: measure,
  width: measure,
  height: measure,
  durationMs: measure,
  /**
   * Whether the file is embedded in the text, so that deleting it there removes it from the note. Missing for
   * recordings.
   */
  inline: z.boolean().optional(),
})

export type SharedOriginal = z.infer<typeof sharedOriginalSchema>

/** The content of the JSON column `details` in `shared_note_details`. */
export const sharedOriginalsSchema = z.object({
  attachments: z.array(sharedOriginalSchema),
  recordings: z.array(sharedOriginalSchema),
})

export type SharedOriginals = z.infer<typeof sharedOriginalsSchema>

/** What the server says about a file before a device downloads it from `contentUrl`. */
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

/** What the server says about a file that is pasted into another note. */
export const copiedOriginalSchema = preparedOriginalSchema.shape.original.extend({
  kind: attachmentKindSchema,
  mime: attachmentMimeSchema,
  filename: z.string().nullable(),
  width: measure,
  height: measure,
  durationSec: measure,
})

export type CopiedOriginal = z.infer<typeof copiedOriginalSchema>

export type PreparedOriginal = z.infer<typeof preparedOriginalSchema>
