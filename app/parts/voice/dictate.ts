import { VOICE_MAX_SECONDS } from '@fendles/core/ids/limits'
import { allHeard } from '@fendles/core/recordings/liveTranscript'
import type { LiveTranscription } from '@fendles/core/wire/liveTranscription'
import type { OpenMicrophone } from '../../base/platform/microphonePort'
import { hearWords } from './hearWords'

type Options = {
  openMicrophone: OpenMicrophone
  askSession(): Promise<LiveTranscription>
  /** All that was said so far. */
  onWords(words: string): void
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
export function dictate({ openMicrophone, askSession, onWords, onEnd }: Options): Dictation {
  let closeMicrophone = () => {}
  let phase: 'listening' | 'ending' | 'over' = 'listening'
  const longest = setTimeout(end, VOICE_MAX_SECONDS * 1000)
  const words = hearWords({
    askSession,
    onWords: (heard) => onWords(allHeard(heard)),
    onLost: finish,
  })
  openMicrophone({ onSound: words.add, onLost: end }).then((close) => {
    if (phase === 'listening') closeMicrophone = close
    else close()
  }, finish)

  function end(): void {
    if (phase !== 'listening') return
    phase = 'ending'
    closeMicrophone()
    void words.end().then(() => finish(null))
  }

  function finish(failure: unknown): void {
    if (phase === 'over') return
    if (phase === 'listening') closeMicrophone()
    phase = 'over'
    clearTimeout(longest)
    words.leave()
    onEnd(failure)
  }

  return { end, leave: () => finish(null) }
}
