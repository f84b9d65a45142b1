import { z } from 'zod'
import { idSchema, noteIdSchema } from '../ids/recordId'
import { attachmentKindSchema, attachmentMimeSchema } from './attachments'
import { knownMembershipSchema } from './knownMembership'
import { timestampSchema } from './timestamp'

/** Announces a file. Its content is then sent to the address in the response. */
export const createAttachmentUploadRequestSchema = z.object({
  id: idSchema,
  kind: attachmentKindSchema,
  /** Unknown types are accepted as plain bytes, because a refused upload is never retried. */
  mime: attachmentMimeSchema.catch('application/octet-stream'),
  byteSize: z.int().nonnegative(),
  /** Whether the file is part of the text. */
  inline: z.boolean(),
  /** Determines the order of a note's files. */
  addedAt: timestampSchema,
  filename: z.string().optional(),
  width: z.number().nonnegative().optional(),
  height: z.number().nonnegative().optional(),
  durationSec: z.number().nonnegative().optional(),
  description: z.string().optional(),
  /** QR codes that the phone found in an image. */
  findings: z.array(z.unknown()).optional(),
  knownMembership: knownMembershipSchema.optional(),
  /**
   * The id of the file that was copied, for a pasted file. If the person can still open that file, the server copies its
   * content. Then `byteSize` can be 0, because the device may not have the content.
   */
  copyOf: idSchema.optional().catch(undefined),
})

export type CreateAttachmentUploadRequest = z.infer<typeof createAttachmentUploadRequestSchema>

const uploadAddressSchema = z.object({
  /** Missing if the server already has the content. */
  uploadUrl: z.url().optional(),
  /**
   * How much of an interrupted upload has arrived. The device can add this number to the address as `from`, and then
   * sends only the rest.
   */
  arrivedBytes: z.int().nonnegative().optional(),
})

export const createAttachmentUploadResponseSchema = uploadAddressSchema.extend({
  /** `itemId` is the note in the request or, if that was merged into another, the other note. */
  attachment: z.object({ id: idSchema, itemId: noteIdSchema }),
})

/** The `gone` field of a "not_found" response: what the file belonged to. */
export const uploadOwnerGoneSchema = z.enum(['note', 'recording'])

export const audioUploadRequestSchema = z.object({ recordingId: idSchema })

export const audioUploadResponseSchema = uploadAddressSchema
