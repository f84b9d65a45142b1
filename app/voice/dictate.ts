import { allHeard } from '@fendles/core/recordings/heardWords'
import type { LiveTranscription } from '@fendles/core/wire/liveTranscription'
import type { OpenMicrophone } from '../platform/microphonePort'
import { hearWords } from './hearWords'

type Options = {
  openMicrophone: OpenMicrophone
  askSession(): Promise<LiveTranscription>
  /** All that was said so far. */
  onWords(words: string): void
  /** With what went wrong, or null. */
  onEnd(failure: unknown): void
}

/** Listens for words alone. Nothing is kept of the sound. Gives the way to end it. */
export function dictate({ openMicrophone, askSession, onWords, onEnd }: Options): () => void {
  let closeMicrophone = () => {}
  let isOver = false
  const words = hearWords({
    askSession,
    onWords: (heard) => onWords(allHeard(heard)),
    onLost: fail,
  })
  openMicrophone({ onSound: words.add, onLost: end }).then((close) => {
    if (isOver) close()
    else closeMicrophone = close
  }, fail)

  function fail(failure: unknown): void {
    if (isOver) return
    isOver = true
    closeMicrophone()
    words.leave()
    onEnd(failure)
  }

  function end(): void {
    if (isOver) return
    isOver = true
    closeMicrophone()
    void words.end().then(() => onEnd(null))
  }

  return end
}
