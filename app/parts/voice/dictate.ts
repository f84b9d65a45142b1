import { VOICE_MAX_SECONDS } from '@fendles/core/ids/limits'
import { allHeard } from '@fendles/core/recordings/liveTranscript'
import type { LiveTranscription } from '@fendles/core/wire/liveTranscription'
import type { OpenMicrophone } from '../../base/platform/microphonePort'
import { transcribeLive } from './transcribeLive'

type Options = {
  openMicrophone: OpenMicrophone
  askSession(): Promise<LiveTranscription>
  /** All that was said so far. */
  onTranscript(transcript: string): void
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
export function dictate({ openMicrophone, askSession, onTranscript, onEnd }: Options): Dictation {
  let closeMicrophone = () => {}
  let phase: 'listening' | 'ending' | 'over' = 'listening'
  const longest = setTimeout(end, VOICE_MAX_SECONDS * 1000)
  const transcript = transcribeLive({
    askSession,
    onTranscript: (heard) => onTranscript(allHeard(heard)),
    onLost: finish,
  })
  openMicrophone({ onSound: transcript.add, onLost: end }).then((close) => {
    if (phase === 'listening') closeMicrophone = close
    else close()
  }, finish)

  function end(): void {
    if (phase !== 'listening') return
    phase = 'ending'
    closeMicrophone()
    void transcript.end().then(() => finish(null))
  }

  function finish(failure: unknown): void {
    if (phase === 'over') return
    if (phase === 'listening') closeMicrophone()
    phase = 'over'
    clearTimeout(longest)
    transcript.leave()
    onEnd(failure)
  }

  return { end, leave: () => finish(null) }
}
