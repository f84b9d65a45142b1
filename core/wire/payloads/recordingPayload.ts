import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { timestampSchema } from '../timestamp'

/** How much of a recording the words that were heard live cover. */
export const LIVE_WORDS = ['all', 'some', 'none'] as const

export const SPEAKER_NAME_MAX_LENGTH = 80

/** The names that the person gave the speakers, by the speakers' ids. */
export const speakerNamesSchema = z.record(z.string(), z.string().max(SPEAKER_NAME_MAX_LENGTH))

const milliseconds = z.int().nonnegative().nullable()

/** A detail that can't be read doesn't keep a recording from being saved. */
export const recordingOpPayloadSchema = z.object({
  itemId: idSchema,
  recordedAt: timestampSchema,
  durationMs: milliseconds.catch(null),
  peaks: z.array(z.number()).max(4096).nullable().catch(null),
  liveWords: z.enum(LIVE_WORDS).catch('all'),
  liveWordsEndMs: milliseconds.catch(null),
  noteIsDraft: z.boolean().catch(false),
  speakerNames: speakerNamesSchema.optional().catch(undefined),
})
