import { z } from 'zod'

const NOTE_OPENED_STATUSES = ['reading', 'already_read', 'not_needed', 'ai_off', 'held'] as const

/** What the server does with the source of a note when a person opens the note. Our server never sends "held". */
export const noteOpenedAnswerSchema = z.object({
  status: z.enum(NOTE_OPENED_STATUSES).catch('not_needed'),
})

export type NoteOpenedAnswer = z.infer<typeof noteOpenedAnswerSchema>
