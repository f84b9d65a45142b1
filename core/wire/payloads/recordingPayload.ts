import { z } from 'zod'
import { recordings } from '../../schema/noteTables'
import { writableFields } from '../../schema/writableFields'

const fields = writableFields(recordings)

/** A detail that can't be read doesn't keep a recording from being saved. */
export const recordingOpPayloadSchema = z
  .object(fields)
  .partial()
  .required({ itemId: true, recordedAt: true })
  .extend({
    durationMs: fields.durationMs.catch(null),
    peaks: fields.peaks.catch(null),
    liveWords: fields.liveWords.catch('all'),
    liveWordsEndMs: fields.liveWordsEndMs.catch(null),
    noteIsDraft: fields.noteIsDraft.catch(false),
    speakerNames: fields.speakerNames.optional().catch(undefined),
  })
