import { z } from 'zod'
import { idSchema, noteIdSchema } from '../ids/recordId'
import { attachmentKindSchema, attachmentMimeSchema } from './attachments'
import { timestampSchema } from './timestamp'

/** Announces a file; its bytes then go to the address that the answer names. */
export const createAttachmentUploadRequestSchema = z.object({
  id: idSchema,
  kind: attachmentKindSchema,
  /** A refused upload is never tried again, so no type may refuse a file. */
  mime: attachmentMimeSchema.catch('application/octet-stream'),
  byteSize: z.int().nonnegative(),
  /** Shown among the note's words. */
  inline: z.boolean(),
  /** When the person added it, which is its place among the note's files. */
  addedAt: timestampSchema,
  filename: z.string().optional(),
  width: z.number().nonnegative().optional(),
  height: z.number().nonnegative().optional(),
  durationSec: z.number().nonnegative().optional(),
  description: z.string().optional(),
  /** Codes that the phone has read in a picture. */
  findings: z.array(z.unknown()).optional(),
})

export type CreateAttachmentUploadRequest = z.infer<typeof createAttachmentUploadRequestSchema>

export const createAttachmentUploadResponseSchema = z.object({
  /** `itemId` is another note when the file's own was merged into that one. */
  attachment: z.object({ id: idSchema, itemId: noteIdSchema }),
  /** Where the bytes go. Missing when the server has them. */
  uploadUrl: z.url().optional(),
})

/** The `gone` of a "not_found" answer: what the file belonged to. */
export const uploadOwnerGoneSchema = z.enum(['note', 'recording'])

export const audioUploadRequestSchema = z.object({ recordingId: idSchema })

/** Without an address the server has the sound. */
export const audioUploadResponseSchema = z.object({ uploadUrl: z.url().optional() })
