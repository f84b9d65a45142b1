import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/ids/limits'
import type { HeardMessage } from '@fendles/core/wire/liveTranscription'
import type { Transcriber } from '../ai/transcriber'
import { shiftWordTimes } from './shiftWordTimes'
import { mayBeSpeech } from './soundPieces'

const secondsToSamples = (seconds: number) => seconds * TRANSCRIBE_SAMPLE_RATE

/** A passage ends after a pause of this length, or at the maximum length if the speaker doesn't pause. */
const PAUSE_SAMPLES = secondsToSamples(0.7)
const MAX_PASSAGE_SAMPLES = secondsToSamples(25)
/** How much new sound to collect before the preliminary text is updated. */
const UPDATE_SAMPLES = secondsToSamples(1.5)
/** How much sound a phone may have recorded before the connection opened. */
const MAX_SAMPLES_AHEAD = secondsToSamples(60)

type Options = {
  transcriber: Transcriber
  tell(message: HeardMessage): void
  stopped: AbortSignal
}

/** Transcribes live speech, passage by passage. */
export function hearSpeech({ transcriber, tell, stopped }: Options) {
  let passage = new Int16Array()
  /** The position of the current passage in the whole recording, in samples. */
  let start = 0
  let sentLength = 0
  let isGuessing = false
  let settling = Promise.resolve()
  const begun = performance.now()

  async function settle(samples: Int16Array, from: number): Promise<void> {
    const { text, words } = await transcriber(samples, stopped)
    if (text === '') return
    tell({ message_type: 'committed_transcript', text })
    const timed = shiftWordTimes(words, from / TRANSCRIBE_SAMPLE_RATE)
    tell({ message_type: 'committed_transcript_with_timestamps', text, words: timed })
  }

  function endPassage(): void {
    const [samples, from] = [passage, start]
    start += passage.length
    passage = new Int16Array()
    sentLength = 0
    if (mayBeSpeech(samples)) settling = settling.then(() => settle(samples, from))
  }

  async function guess(): Promise<void> {
    isGuessing = true
    sentLength = passage.length
    const from = start
    try {
      const { text } = await transcriber(passage, stopped)
      if (start === from) tell({ message_type: 'partial_transcript', text })
    } finally {
      isGuessing = false
    }
  }

  return {
    /** Throws if the transcriber fails or the device sends more sound than it can have recorded. */
    async hear(samples: Int16Array): Promise<void> {
      passage = joined(passage, samples)
      const elapsed = secondsToSamples((performance.now() - begun) / 1000)
      if (start + passage.length > elapsed + MAX_SAMPLES_AHEAD) {
        throw new Error('The device sent more sound than it can have recorded.')
      }
      const isPause =
        passage.length > PAUSE_SAMPLES && !mayBeSpeech(passage.subarray(-PAUSE_SAMPLES))
      if (isPause || passage.length > MAX_PASSAGE_SAMPLES) {
        endPassage()
        await settling
      } else if (
        !isGuessing &&
        passage.length - sentLength > UPDATE_SAMPLES &&
        mayBeSpeech(passage)
      ) {
        await guess()
      }
    },

    async end(): Promise<void> {
      endPassage()
      await settling
    },
  }
}

function joined(before: Int16Array, after: Int16Array): Int16Array<ArrayBuffer> {
  const both = new Int16Array(before.length + after.length)
  both.set(before)
  both.set(after, before.length)
  return both
}
