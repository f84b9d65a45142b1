import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { TRANSCRIBE_SAMPLE_RATE, VOICE_MAX_SECONDS } from '@fendles/core/limits/limits'
import type { LiveTranscript } from '@fendles/core/recordings/liveTranscript'
import { nextMeterLevel, soundLevel } from '@fendles/core/recordings/soundLevel'
import type { LiveTranscription } from '@fendles/core/wire/liveTranscription'
import type { OpenMicrophone } from '../../base/platform/sound/microphonePort'
import { transcribeLive } from './transcribeLive'

type Options = {
  /** Dictation ends when this library closes. */
  client: Pick<LibraryClient, 'saveBeforeClosing'>
  openMicrophone: OpenMicrophone
  askSession(): Promise<LiveTranscription>
  /** Receives the whole transcript so far. */
  onTranscript(heard: LiveTranscript): void
  /** Receives the volume, from 0 for silence to 1. */
  onLevel(level: number): void
  /** The microphone is off, but the last words haven't arrived yet. */
  onEnding(): void
  /** Receives the error, or null. */
  onEnd(failure: unknown): void
}

export type Dictation = {
  /** Turns off the microphone and waits for the last words. */
  end(): void
  /** Stops immediately, without the last words. */
  cancel(): void
}

/** The words at the end of the dictation didn't arrive. */
export class LastWordsLostError extends Error {
  override name = 'LastWordsLostError'
}

/** Longer than for recordings, because nothing transcribes a dictation later. */
const ENDING_TIMEOUT_MS = 15_000
/** Somebody who turns the microphone off again this soon has said nothing. */
const MIN_SPEECH_MS = 700

/** Transcribes speech without storing the sound. */
export function dictate({ client, openMicrophone, askSession, ...tell }: Options): Dictation {
  let closeMicrophone = () => {}
  let phase: 'listening' | 'ending' | 'over' = 'listening'
  let level = 0
  let heardMs = 0
  const timeLimit = setTimeout(end, VOICE_MAX_SECONDS * 1000)
  const letClose = client.saveBeforeClosing(async () => finish(null))
  const transcript = transcribeLive({
    askSession,
    onTranscript: tell.onTranscript,
    onLost: finish,
  })
  openMicrophone({ onSound, onLost: end }).then((close) => {
    if (phase === 'listening') closeMicrophone = close
    else close()
  }, finish)

  function onSound(samples: Int16Array<ArrayBuffer>): void {
    transcript.add(samples)
    const elapsedMs = (samples.length / TRANSCRIBE_SAMPLE_RATE) * 1000
    heardMs += elapsedMs
    level = nextMeterLevel(level, soundLevel(samples), elapsedMs)
    tell.onLevel(level)
  }

  function end(): void {
    if (phase !== 'listening') return
    phase = 'ending'
    closeMicrophone()
    tell.onEnding()
    void transcript
      .end(ENDING_TIMEOUT_MS)
      .then((hasAll) => finish(hasAll || heardMs < MIN_SPEECH_MS ? null : new LastWordsLostError()))
  }

  function finish(failure: unknown): void {
    if (phase === 'over') return
    if (phase === 'listening') closeMicrophone()
    phase = 'over'
    clearTimeout(timeLimit)
    letClose()
    transcript.close()
    tell.onEnd(failure)
  }

  return { end, cancel: () => finish(null) }
}
