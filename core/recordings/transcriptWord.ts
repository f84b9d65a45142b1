import { z } from 'zod'

/** A word of a transcript, with its moment in seconds. All texts joined are what was said. */
export const recordingWordSchema = z.object({
  text: z.string(),
  start: z.number(),
  end: z.number(),
  /** "spacing" is what stands between two words, "audio_event" a sound that is none. */
  type: z.string().optional(),
  speaker: z.string().nullish(),
})

export type RecordingWord = z.infer<typeof recordingWordSchema>

/** What the person calls the speakers, by their ids. */
export const speakerNamesSchema = z.record(z.string(), z.string()).catch({})
