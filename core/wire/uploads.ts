import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { attachmentKindSchema, attachmentMimeSchema, attachmentOriginalSchema } from './attachments'

/** Announces a file; its bytes then go to the address that the answer names. */
export const createAttachmentUploadRequestSchema = z.object({
  id: idSchema,
  kind: attachmentKindSchema,
  /** A refused upload is never tried again, so no type may refuse a file. */
  mime: attachmentMimeSchema.catch('application/octet-stream'),
  byteSize: z.int().nonnegative(),
  /** Shown among the note's words. */
  inline: z.boolean(),
  original: attachmentOriginalSchema.optional(),
  filename: z.string().optional(),
  width: z.number().nonnegative().optional(),
  height: z.number().nonnegative().optional(),
  durationSec: z.number().nonnegative().optional(),
  /** What the phone has read in the file already. */
  extractedText: z.string().optional(),
  description: z.string().optional(),
  findings: z.array(z.unknown()).optional(),
})

export type CreateAttachmentUploadRequest = z.infer<typeof createAttachmentUploadRequestSchema>

export const createAttachmentUploadResponseSchema = z.object({
  /** False while the server stores no files. */
  enabled: z.boolean(),
  attachment: z
    .looseObject({ id: idSchema, itemId: idSchema, storageKey: z.string().optional() })
    .nullable()
    .optional(),
  /** Missing when the server has the bytes. */
  upload: z
    .object({
      url: z.url(),
      contentType: z.string(),
      headers: z.record(z.string(), z.string()).default({}),
    })
    .optional(),
})

/** The `gone` of a "not_found" answer: what the file belonged to. */
export const uploadOwnerGoneSchema = z.enum(['note', 'recording'])

export const audioUploadRequestSchema = z.object({ recordingId: idSchema })

export const audioUploadResponseSchema = z.object({
  enabled: z.boolean(),
  uploadUrl: z.url().nullable().optional(),
})

/** The server has joined the stored sound to its recording. */
export const audioLinkResponseSchema = z.object({ enabled: z.boolean(), linked: z.boolean() })
