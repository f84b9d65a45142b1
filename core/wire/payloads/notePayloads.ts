import { z } from 'zod'
import { noteFilings } from '../../schema/fendleTables'
import { notes } from '../../schema/notes'
import { note_looks } from '../../schema/noteTables'
import { writableFields } from '../../schema/writableFields'

/**
 * An empty patch restores a deleted note. `contentBase` and `titleBase` are the texts the person started from, which
 * the server needs for merging.
 */
export const notePatchSchema = z
  .object({
    ...writableFields(notes),
    contentBase: z.string(),
    titleBase: z.string().nullable(),
    machineTextHash: z.string().nullable(),
    /** Only create the note. If the server already has it, its text may be newer, so nothing changes. */
    initialDocument: z.literal(true),
    classifyAfterSave: z.literal(true),
    sharedText: z.string(),
  })
  .partial()

export const noteFilingPayloadSchema = z
  .object(writableFields(noteFilings))
  .partial()
  .required({ categoryId: true })

/** The state of a shared note's document when the person last saw it, as base64. */
export const noteLookPayloadSchema = z.object(writableFields(note_looks))
