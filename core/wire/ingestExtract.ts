import { z } from 'zod'

/** An image or PDF as base64. */
export const fileToReadSchema = z.object({
  kind: z.enum(['image', 'pdf']),
  mediaType: z.string().min(1),
  /** Not validated as base64, because checking millions of characters would block the server. */
  data: z.string().min(1),
})

export const ingestExtractRequestSchema = z.object({ attachment: fileToReadSchema })

/** The text found in an image or PDF. */
export const ingestExtractResponseSchema = z.object({
  text: z.string(),
  title: z.string().nullable(),
  suggestedCategory: z.string().nullable(),
  description: z.string().nullable().optional(),
})
