import { z } from 'zod'

/** A word of a transcript with its time in seconds. All texts joined give the whole transcript. */
export const recordingWordSchema = z.object({
  text: z.string(),
  start: z.number(),
  end: z.number(),
  /** "spacing" is the text between two words, "audio_event" a sound that isn't speech. */
  type: z.string().optional(),
  speaker: z.string().nullish(),
})

export type RecordingWord = z.infer<typeof recordingWordSchema>

/** Keyed by speaker id. */
export const speakerNamesSchema = z.record(z.string(), z.string()).catch({})
