import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { TRANSCRIBE_SAMPLE_RATE, VOICE_MAX_SECONDS } from '@fendles/core/ids/limits'
import type { LiveTranscript } from '@fendles/core/recordings/liveTranscript'
import { followLevel, soundLevel } from '@fendles/core/recordings/soundLevel'
import type { LiveTranscription } from '@fendles/core/wire/liveTranscription'
import type { OpenMicrophone } from '../../base/platform/microphonePort'
import { transcribeLive } from './transcribeLive'

type Options = {
  /** Nobody is listened to any more once it closes. */
  client: Pick<LibraryClient, 'saveBeforeClosing'>
  openMicrophone: OpenMicrophone
  askSession(): Promise<LiveTranscription>
  /** All that was said so far. */
  onTranscript(heard: LiveTranscript): void
  /** How loud it is, from 0 for silence to 1. */
  onLevel(level: number): void
  /** Nobody is listened to any more; the last words are still on their way. */
  onEnding(): void
  /** With what went wrong, or null. */
  onEnd(failure: unknown): void
}

export type Dictation = {
  /** Waits for the last words. */
  end(): void
  /** No more words come. */
  leave(): void
}

/** Listens for words alone. Nothing is kept of the sound. */
export function dictate({ client, openMicrophone, askSession, ...tell }: Options): Dictation {
  let closeMicrophone = () => {}
  let phase: 'listening' | 'ending' | 'over' = 'listening'
  let level = 0
  const longest = setTimeout(end, VOICE_MAX_SECONDS * 1000)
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
    level = followLevel(level, soundLevel(samples), elapsedMs)
    tell.onLevel(level)
  }

  function end(): void {
    if (phase !== 'listening') return
    phase = 'ending'
    closeMicrophone()
    tell.onEnding()
    void transcript.end().then(() => finish(null))
  }

  function finish(failure: unknown): void {
    if (phase === 'over') return
    if (phase === 'listening') closeMicrophone()
    phase = 'over'
    clearTimeout(longest)
    letClose()
    transcript.leave()
    tell.onEnd(failure)
  }

  return { end, leave: () => finish(null) }
}
