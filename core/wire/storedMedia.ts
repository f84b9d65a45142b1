import { z } from 'zod'

const size = z.number().nonnegative().nullable().optional()

/** A picture, video or sound of a source that the server read. */
export const storedMediaSchema = z.object({
  id: z.string().optional(),
  type: z.enum(['video', 'image', 'poster', 'audio']),
  url: z.string().nullable(),
  originalUrl: z.string().nullable().optional(),
  width: size,
  height: size,
  durationSec: size,
  /** Only "stored" and "external" media can be shown. */
  status: z.enum(['stored', 'external', 'failed']),
  playable: z.enum(['here', 'external']).nullable().optional(),
})

export type StoredMedia = z.infer<typeof storedMediaSchema>
