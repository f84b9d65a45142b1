import { z } from 'zod'
import { noteIdSchema } from '../ids/recordId'
import { NOTE_PUSH_CONTENT_MAX_LENGTH, NOTE_PUSH_TITLE_MAX_LENGTH } from '../limits/limits'
import { toldSchema } from './othersWouldSee'

/** Includes the text that the person sees, because the server may already have a newer one. */
export const duplicateNoteRequestSchema = z.object({
  /**
   * The id for the copy. Repeating the request returns the existing copy. If that copy was deleted,
   * the server creates another one with a new id.
   */
  id: noteIdSchema,
  content: z.string().max(NOTE_PUSH_CONTENT_MAX_LENGTH),
  title: z.string().max(NOTE_PUSH_TITLE_MAX_LENGTH).nullable(),
})

export type DuplicateNoteRequest = z.infer<typeof duplicateNoteRequestSchema>

export const duplicateNoteResponseSchema = z.object({
  id: noteIdSchema,
  /** The copy already existed. */
  replayed: z.boolean(),
})

export type DuplicateNoteResponse = z.infer<typeof duplicateNoteResponseSchema>

export const RESTORE_NOTES_MAX = 200

export const restoreNotesRequestSchema = z.object({
  ids: z.array(noteIdSchema).min(1).max(RESTORE_NOTES_MAX),
  told: toldSchema,
})

export const restoreNotesResponseSchema = z.object({
  results: z.array(
    z.object({
      id: noteIdSchema,
      status: z.enum(['restored', 'already_restored', 'not_found', 'failed']),
      /** Tasks that were deleted with the note and can still be restored. Older servers don't say. */
      deletedTasks: z.number().int().default(0),
    }),
  ),
})

export type RestoredNote = z.infer<typeof restoreNotesResponseSchema>['results'][number]

/** Restores all tasks and links that were deleted with these notes. */
export const restoreTasksRequestSchema = z.object({
  ids: z.array(noteIdSchema).min(1).max(RESTORE_NOTES_MAX),
})
