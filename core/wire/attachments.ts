import { z } from 'zod'
import { idSchema, noteIdSchema } from '../ids/recordId'
import { pdfDocumentAnalysisSchema } from './pdfDocument'
import { timestampSchema } from './timestamp'

/**
 * The types that files are stored and served as; all other files become plain bytes. Images and videos are limited to
 * formats phones can display. Never add types that a browser would execute, such as HTML or SVG.
 */
export const attachmentMimeSchema = z.enum([
  'image/jpeg',
  'image/png',
  'image/gif',
  'image/webp',
  'image/heic',
  'image/heif',
  'image/avif',
  'image/bmp',
  'video/mp4',
  'video/quicktime',
  'audio/mpeg',
  'audio/mp4',
  'audio/x-m4a',
  'audio/aac',
  'audio/wav',
  'audio/ogg',
  'audio/flac',
  'application/pdf',
  'text/plain',
  'text/markdown',
  'text/csv',
  'application/json',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'application/vnd.ms-excel',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  'application/vnd.ms-powerpoint',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  'application/zip',
  'application/octet-stream',
])

export type AttachmentMime = z.infer<typeof attachmentMimeSchema>

export const attachmentKindSchema = z.enum(['image', 'video', 'pdf', 'file'])

const measure = z.number().nonnegative().nullable().default(null)
const byteSize = z.int().nonnegative()
const text = z.string().nullable().default(null)

export const noteAttachmentSchema = z.looseObject({
  id: idSchema,
  itemId: noteIdSchema,
  kind: attachmentKindSchema,
  /**
   * A signed address that works without further authentication, for two hours at most. Null until the file is uploaded.
   */
  url: text,
  mime: z.string(),
  filename: text,
  durationSec: measure,
  width: measure,
  height: measure,
  extractedText: z.string().nullable().default(''),
  /** `extractedText` is only the beginning of a long text, so it can't be edited. */
  isTextCut: z.boolean().default(false),
  description: text,
  /** "read" or "failed". Any other value, including null, means that the reading isn't finished. */
  readStatus: text,
  /** For a file that was read, this says how much of it, if it wasn't everything. */
  readFailureReason: text,
  /** Set for a PDF that contains recipes. */
  documentAnalysis: pdfDocumentAnalysisSchema.nullable().default(null).catch(null),
})

export type NoteAttachment = z.infer<typeof noteAttachmentSchema>

export const listNoteAttachmentsResponseSchema = z.object({
  attachments: z.array(noteAttachmentSchema),
})

export const updateAttachmentRequestSchema = z.object({ extractedText: z.string() })

/** One page of the list of all files in the library. */
export const listAttachmentsResponseSchema = z.object({
  attachments: z.array(
    z.object({
      id: idSchema,
      itemId: noteIdSchema,
      mime: z.string(),
      urlOrKey: z.string().nullable(),
      byteSize: byteSize.nullable(),
      createdAt: timestampSchema,
      availability: z.string(),
    }),
  ),
  nextCursor: z.string().nullable(),
})
