import { z } from 'zod'
import { recordings } from '../../schema/noteTables'
import { writableFields } from '../../schema/writableFields'

const fields = writableFields(recordings)

/** A detail that can't be read doesn't keep a recording from being saved; one left out stays as it is. */
export const recordingOpPayloadSchema = z
  .object(fields)
  .partial()
  .required({ itemId: true, recordedAt: true })
  .extend({
    durationMs: fields.durationMs.optional().catch(null),
    peaks: fields.peaks.optional().catch(null),
    liveWords: fields.liveWords.optional().catch('all'),
    liveWordsEndMs: fields.liveWordsEndMs.optional().catch(null),
    noteIsDraft: fields.noteIsDraft.optional().catch(false),
    speakerNames: fields.speakerNames.optional().catch(undefined),
    /** Whose name this is about; the others are as the device knew them. */
    speaker: z.string().optional().catch(undefined),
  })
