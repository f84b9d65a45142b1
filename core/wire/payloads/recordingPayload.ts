import { z } from 'zod'
import { recordings } from '../../schema/noteTables'
import { writableFields } from '../../schema/writableFields'

const fields = writableFields(recordings)

/** Invalid details never prevent a recording from being saved. Details that are left out keep their stored values. */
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
    /** If set, only this speaker's name changes. The other names in `speakerNames` may be outdated. */
    speaker: z.string().optional().catch(undefined),
  })
