import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/ids/limits'
import type { HeardMessage } from '@fendles/core/wire/liveTranscription'
import type { Transcriber } from '../ai/transcriber'
import { momentsInWhole } from './momentsInWhole'
import { mayBeSpeech } from './soundPieces'

const seconds = (length: number) => length * TRANSCRIBE_SAMPLE_RATE

/** Words are settled at a pause of this length, or where somebody never pauses. */
const PAUSE = seconds(0.7)
const MAX_PASSAGE_SAMPLES = seconds(25)
/** How much more is heard before the unsettled words are brought up to date. */
const NEWS = seconds(1.5)
/** What a phone may have kept back while it was without a network. */
const MAX_SAMPLES_AHEAD = seconds(60)

type Options = {
  transcriber: Transcriber
  tell(message: HeardMessage): void
  stopped: AbortSignal
}

/** Turns speech into words while it goes on, passage by passage. */
export function hearSpeech({ transcriber, tell, stopped }: Options) {
  let passage = new Int16Array()
  /** Where the passage begins in all that was heard. */
  let start = 0
  let told = 0
  let isGuessing = false
  let settling = Promise.resolve()
  const begun = performance.now()

  async function settle(samples: Int16Array, from: number): Promise<void> {
    const { text, words } = await transcriber(samples, stopped)
    if (text === '') return
    tell({ message_type: 'committed_transcript', text })
    const timed = momentsInWhole(words, from / TRANSCRIBE_SAMPLE_RATE)
    tell({ message_type: 'committed_transcript_with_timestamps', text, words: timed })
  }

  function endPassage(): void {
    const [samples, from] = [passage, start]
    start += passage.length
    passage = new Int16Array()
    told = 0
    if (mayBeSpeech(samples)) settling = settling.then(() => settle(samples, from))
  }

  async function guess(): Promise<void> {
    isGuessing = true
    told = passage.length
    const from = start
    try {
      const { text } = await transcriber(passage, stopped)
      if (start === from) tell({ message_type: 'partial_transcript', text })
    } finally {
      isGuessing = false
    }
  }

  return {
    /** Fails when the transcriber does. */
    async hear(samples: Int16Array): Promise<void> {
      passage = joined(passage, samples)
      const spoken = seconds((performance.now() - begun) / 1000)
      if (start + passage.length > spoken + MAX_SAMPLES_AHEAD) {
        throw new Error('More sound came than anybody can have spoken.')
      }
      const isPause = passage.length > PAUSE && !mayBeSpeech(passage.subarray(-PAUSE))
      if (isPause || passage.length > MAX_PASSAGE_SAMPLES) {
        endPassage()
        await settling
      } else if (!isGuessing && passage.length - told > NEWS && mayBeSpeech(passage)) {
        await guess()
      }
    },

    /** Resolves once the last words are told. */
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
