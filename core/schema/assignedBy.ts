import { z } from 'zod'

/** Who filed a note or a thing on a fendle. */
export const assignedBySchema = z.enum(['user', 'llm'])

export type AssignedBy = z.infer<typeof assignedBySchema>
