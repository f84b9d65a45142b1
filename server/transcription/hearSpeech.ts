import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import type { HeardMessage } from '@fendles/core/wire/liveTranscription'
import type { Transcriber } from '../ai/transcriber'
import { shiftWordTimes } from './shiftWordTimes'
import { mayBeSpeech, WINDOW_SAMPLES } from './soundPieces'

const secondsToSamples = (seconds: number) => seconds * TRANSCRIBE_SAMPLE_RATE

/** A passage ends after a pause of this length, or at the maximum length if the speaker doesn't pause. */
const PAUSE_SAMPLES = secondsToSamples(0.7)
const MAX_PASSAGE_SAMPLES = secondsToSamples(25)
/** How much new sound to collect before the preliminary text is updated. */
const UPDATE_SAMPLES = secondsToSamples(1.5)
/** How much sound a phone may have recorded before the connection opened. */
const MAX_SAMPLES_AHEAD = secondsToSamples(60)
/**
 * Shorter messages count as this much sound, because anybody can send thousands of tiny ones at once. Phones send 0.1
 * seconds at a time.
 */
const MIN_MESSAGE_SAMPLES = secondsToSamples(0.05)

type Options = {
  transcriber: Transcriber
  tell(message: HeardMessage): void
  stopped: AbortSignal
}

/** Transcribes live speech, passage by passage. */
export function hearSpeech({ transcriber, tell, stopped }: Options) {
  const passage = new Int16Array(MAX_PASSAGE_SAMPLES)
  let length = 0
  /** The position of the current passage in the whole recording, in samples. */
  let start = 0
  let silenceLength = 0
  let sentLength = 0
  let isGuessing = false
  let settling = Promise.resolve()
  const begun = performance.now()
  let receivedSamples = 0

  async function settle(samples: Int16Array, from: number): Promise<void> {
    const { text, words } = await transcriber(samples, stopped)
    if (text === '') return
    tell({ message_type: 'committed_transcript', text })
    const timed = shiftWordTimes(words, from / TRANSCRIBE_SAMPLE_RATE)
    tell({ message_type: 'committed_transcript_with_timestamps', text, words: timed })
  }

  function endPassage(): void {
    const [samples, from] = [passage.slice(0, length), start]
    start += length
    length = 0
    silenceLength = 0
    sentLength = 0
    if (mayBeSpeech(samples)) settling = settling.then(() => settle(samples, from))
  }

  async function guess(): Promise<void> {
    isGuessing = true
    sentLength = length
    const from = start
    try {
      const { text } = await transcriber(passage.slice(0, length), stopped)
      if (start === from) tell({ message_type: 'partial_transcript', text })
    } finally {
      isGuessing = false
    }
  }

  async function hearWindow(): Promise<void> {
    const isSpeech = mayBeSpeech(passage.subarray(length - WINDOW_SAMPLES, length))
    silenceLength = isSpeech ? 0 : silenceLength + WINDOW_SAMPLES
    if (silenceLength > PAUSE_SAMPLES || length + WINDOW_SAMPLES > passage.length) {
      endPassage()
      await settling
    } else if (!isGuessing && length - sentLength > UPDATE_SAMPLES) {
      await guess()
    }
  }

  return {
    /** Throws if the transcriber fails or the device sends more sound than it can have recorded. */
    async hear(samples: Int16Array): Promise<void> {
      const elapsed = secondsToSamples((performance.now() - begun) / 1000)
      receivedSamples += Math.max(samples.length, MIN_MESSAGE_SAMPLES)
      if (receivedSamples > elapsed + MAX_SAMPLES_AHEAD) {
        throw new Error('The device sent more sound than it can have recorded.')
      }
      // Waits only after the loop. Otherwise, the sound of the next message could get in between.
      const windows: Promise<void>[] = []
      for (let sent = 0; sent < samples.length; ) {
        const missing = WINDOW_SAMPLES - (length % WINDOW_SAMPLES)
        const piece = samples.subarray(sent, sent + missing)
        passage.set(piece, length)
        length += piece.length
        sent += piece.length
        if (piece.length === missing) windows.push(hearWindow())
      }
      await Promise.all(windows)
    },

    async end(): Promise<void> {
      endPassage()
      await settling
    },
  }
}
