import { z } from 'zod'
import { recordingWordSchema } from '../recordings/transcriptWord'

/** Where the phone sends what it hears, to get the words back while somebody speaks. */
export const liveTranscriptionSchema = z.object({
  token: z.string().min(1),
  /** Without a query of its own. */
  wsUrl: z.url(),
  modelId: z.string().min(1),
})

export type LiveTranscription = z.infer<typeof liveTranscriptionSchema>

/** The only message that phones send. The last one says `commit`. */
export const soundMessageSchema = z.object({
  message_type: z.literal('input_audio_chunk'),
  /** Samples of 16 bits, one channel. */
  audio_base_64: z.base64(),
  commit: z.boolean(),
  sample_rate: z.number(),
})

export type SoundMessage = z.infer<typeof soundMessageSchema>

/**
 * What comes back. Words that are settled come twice: first alone, then with their moments. After the
 * last ones the server hangs up.
 */
export const heardMessageSchema = z.discriminatedUnion('message_type', [
  z.object({ message_type: z.literal('session_started') }),
  z.object({ message_type: z.literal('partial_transcript'), text: z.string() }),
  z.object({ message_type: z.literal('committed_transcript'), text: z.string() }),
  z.object({
    message_type: z.literal('committed_transcript_with_timestamps'),
    text: z.string(),
    language_code: z.string().optional(),
    words: z.array(recordingWordSchema).optional(),
  }),
  z.object({
    message_type: z.enum([
      'error',
      'auth_error',
      'quota_exceeded',
      'rate_limited',
      'commit_throttled',
      'queue_overflow',
      'resource_exhausted',
      'session_time_limit_exceeded',
      'input_error',
      'chunk_size_exceeded',
      'insufficient_audio_activity',
      'transcriber_error',
    ]),
    error: z.string().default(''),
  }),
])

export type HeardMessage = z.infer<typeof heardMessageSchema>

/** The server's answer where nobody can turn speech into words. */
export const NO_TRANSCRIBER_ERROR = 'not_configured'
