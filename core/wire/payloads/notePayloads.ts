import { z } from 'zod'
import { noteFilings } from '../../schema/fendleTables'
import { notes } from '../../schema/notes'
import { note_looks } from '../../schema/noteTables'
import { writableFields } from '../../schema/writableFields'

/**
 * Creates or changes a note. An empty object restores a deleted note. `contentBase` and `titleBase`
 * are the text and title before the change, which the server needs for merging.
 */
export const notePatchSchema = z
  .object({
    ...writableFields(notes),
    contentBase: z.string(),
    titleBase: z.string().nullable(),
    /** Nothing uses this yet. */
    machineTextHash: z.string().nullable(),
    /**
     * Set if the operation creates a note. The server ignores the operation if it already has the
     * note, because the note's text may have changed since.
     */
    initialDocument: z.literal(true),
    /** Asks the server to choose a fendle for the note. */
    classifyAfterSave: z.literal(true),
    sharedText: z.string(),
  })
  .partial()

export const noteFilingPayloadSchema = z
  .object(writableFields(noteFilings))
  .partial()
  .required({ categoryId: true })

/** What the person last saw of a note, so that the app can show later what others have changed. */
export const noteLookPayloadSchema = z.object(writableFields(note_looks))
