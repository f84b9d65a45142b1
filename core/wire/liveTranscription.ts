import { z } from 'zod'
import { recordingWordSchema } from '../recordings/transcriptWord'

/** The socket to which the phone streams audio, and which returns the transcript during the recording. */
export const liveTranscriptionSchema = z.object({
  token: z.string().min(1),
  /** Without a query string, which the phone adds. */
  wsUrl: z.url(),
  modelId: z.string().min(1),
})

export type LiveTranscription = z.infer<typeof liveTranscriptionSchema>

/** Phones send only messages of this kind. The last one has `commit` set. */
export const soundMessageSchema = z.object({
  message_type: z.literal('input_audio_chunk'),
  /** 16-bit samples, one channel. */
  audio_base_64: z.base64(),
  commit: z.boolean(),
  sample_rate: z.number(),
})

export type SoundMessage = z.infer<typeof soundMessageSchema>

/**
 * Messages from the server. Final text is sent twice: first alone, then with timestamps. After the last text the
 * server closes the socket.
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

/** The server's error if no speech-to-text model is configured. */
export const NO_TRANSCRIBER_ERROR = 'not_configured'
