import { z } from 'zod'
import { NOTE_PUSH_CONTENT_MAX_LENGTH, NOTE_PUSH_TITLE_MAX_LENGTH } from '../ids/limits'
import { noteIdSchema } from '../ids/recordId'
import { toldSchema } from './othersWouldSee'

/** Contains the text, because the copy must match what the person sees. */
export const duplicateNoteRequestSchema = z.object({
  /**
   * The id of the request and of the copy. If the request is repeated, the server returns the same copy, or a new one
   * with another id if that copy was deleted.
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
    }),
  ),
})

export type RestoredNote = z.infer<typeof restoreNotesResponseSchema>['results'][number]
