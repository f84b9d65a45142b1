import { z } from 'zod'
import { idSchema, noteIdSchema } from '../ids/recordId'
import { note_text_changes } from '../schema/noteTables'
import { writableFields } from '../schema/writableFields'
import { timestampSchema } from './timestamp'

export const NOTE_TEXT_CHANGE_KINDS = [
  'cleaned_up',
  'words_added',
  'rest_added',
  'link_named',
  'replaced_by_recording',
] as const

export const noteTextChangeKindSchema = z.enum(NOTE_TEXT_CHANGE_KINDS)

/** A change the server made to a note's text. The person can undo it. */
const noteTextChangeSchema = z.object({
  id: idSchema,
  itemId: noteIdSchema,
  recordingId: idSchema.nullable().catch(null),
  /** Not an enum, because a newer server may send other values. */
  kind: z.string(),
  beforeContent: z.string(),
  afterContent: z.string(),
  undoneAt: timestampSchema.nullable().catch(null),
  dismissedAt: timestampSchema.nullable().catch(null),
  createdAt: timestampSchema,
  updatedAt: timestampSchema,
  deletedAt: timestampSchema.nullable(),
})

export type NoteTextChange = z.infer<typeof noteTextChangeSchema>

export const noteTextChangeOpPayloadSchema = z.object(writableFields(note_text_changes)).partial()
