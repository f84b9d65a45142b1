import { z } from 'zod'
import { noteFilings } from '../../schema/fendleTables'
import { notes } from '../../schema/notes'
import { note_looks } from '../../schema/noteTables'
import { writableFields } from '../../schema/writableFields'

/**
 * The fields of a note that changed; none at all brings a deleted note back. `contentBase` and
 * `titleBase` are the words that the person started from, so that the server can merge.
 */
export const notePatchSchema = z
  .object({
    ...writableFields(notes),
    contentBase: z.string(),
    titleBase: z.string().nullable(),
    machineTextHash: z.string().nullable(),
    /** The words follow as updates of the note's document. */
    initialDocument: z.literal(true),
    classifyAfterSave: z.literal(true),
    sharedText: z.string(),
  })
  .partial()

export const noteFilingPayloadSchema = z
  .object(writableFields(noteFilings))
  .partial()
  .required({ categoryId: true })

/** What the person last saw of a shared note: the state of its document, as base64. */
export const noteLookPayloadSchema = z.object(writableFields(note_looks))
