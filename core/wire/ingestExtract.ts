import { z } from 'zod'

/** A picture or PDF, with its bytes as base64. */
export const fileToReadSchema = z.object({
  kind: z.enum(['image', 'pdf']),
  mediaType: z.string().min(1),
  /** Unchecked: looking at each of millions of letters would hold everybody up. */
  data: z.string().min(1),
})

export const ingestExtractRequestSchema = z.object({ attachment: fileToReadSchema })

/** The words of a picture or PDF. */
export const ingestExtractResponseSchema = z.object({
  text: z.string(),
  title: z.string().nullable(),
  suggestedCategory: z.string().nullable(),
  description: z.string().nullable().optional(),
})
