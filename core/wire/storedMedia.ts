import { z } from 'zod'

const measure = z.number().nonnegative().nullable().optional()

/** An image, video or audio file that the server found on a web page. */
export const storedMediaSchema = z.object({
  id: z.string().optional(),
  type: z.enum(['video', 'image', 'poster', 'audio']),
  url: z.string().nullable(),
  originalUrl: z.string().nullable().optional(),
  width: measure,
  height: measure,
  durationSec: measure,
  /** "external": the server has no copy. */
  status: z.enum(['stored', 'external', 'failed']),
  playable: z.enum(['here', 'external']).nullable().optional(),
})

export type StoredMedia = z.infer<typeof storedMediaSchema>
