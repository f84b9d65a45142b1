import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import type { RecordingWord } from '@fendles/core/recordings/transcriptWord'
import { WAV_HEADER_BYTES, wavHeader } from '@fendles/core/recordings/wavFile'
import { BadRequestError, toFile } from 'openai'
import { z } from 'zod'
import { createAddressFilter } from './createAddressFilter'
import { findTimedWords } from './findTimedWords'
import { type AiSettings, type ForPerson, type IsAllowed, openProvider } from './openProvider'

export type Transcript = {
  text: string
  /** Empty if the model doesn't return the time of each word. */
  words: RecordingWord[]
}

/** The samples must have TRANSCRIBE_SAMPLE_RATE. */
export type Transcriber = (samples: Int16Array, stopped: AbortSignal) => Promise<Transcript>

const TRANSCRIPTION_TIMEOUT_MS = 5 * 60_000
/** Enough for a transcript with the time of each word. */
const MAX_BYTES = 1024 ** 2

/** Nobody is asked before a transcript becomes part of a note, so the addresses in it must not be opened. */
const filterText = createAddressFilter([])

const timedWordSchema = z.object({ word: z.string(), start: z.number(), end: z.number() })

/** Some models return words without times, which are of no use. */
const answerSchema = z.object({
  text: z.string(),
  words: z.array(timedWordSchema).default([]).catch([]),
})

/** Null if no transcription model is set up. Recordings then stay without text. */
export function createTranscriber(
  settings: AiSettings | null,
  isAllowed: IsAllowed,
): ForPerson<Transcriber> | null {
  if (!settings) return null
  const { model } = settings
  const clientFor = openProvider(settings, { maxBytes: MAX_BYTES, isAllowed })

  return (account) => async (samples, stopped) => {
    // The client's own timeout only covers the time until the response begins.
    const signal = AbortSignal.any([stopped, AbortSignal.timeout(TRANSCRIPTION_TIMEOUT_MS)])
    const options = { signal, timeout: TRANSCRIPTION_TIMEOUT_MS }
    const file = await toFile(createWav(samples), 'recording.wav', { type: 'audio/wav' })
    try {
      const answer = await clientFor(account).audio.transcriptions.create(
        { file, model, response_format: 'verbose_json', timestamp_granularities: ['word'] },
        options,
      )
      const { text, words } = answerSchema.parse(answer)
      const seconds = samples.length / TRANSCRIBE_SAMPLE_RATE
      const filtered = filterText(text.trim())
      const timed = words.map(({ word, ...times }) => ({ word: filterText(word), ...times }))
      return { text: filtered, words: findTimedWords(filtered, timed, seconds) }
    } catch (error) {
      if (!(error instanceof BadRequestError)) throw error
      // Some models can't return the time of each word.
      const answer = await clientFor(account).audio.transcriptions.create(
        { file, model, response_format: 'json' },
        options,
      )
      const { text } = answerSchema.parse(answer)
      return { text: filterText(text.trim()), words: [] }
    }
  }
}

function createWav(samples: Int16Array): Buffer {
  const { buffer, byteOffset, byteLength } = samples
  const header = wavHeader(WAV_HEADER_BYTES + byteLength)
  return Buffer.concat([header, new Uint8Array(buffer, byteOffset, byteLength)])
}
