import { failure } from '@fendles/core/wording/failure'
import { useEffect, useRef, useState } from 'react'
import { api } from '../../base/api/api'
import { voiceMayStart } from '../../base/person/voiceGate'
import { openMicrophone } from '../../base/platform/microphone'
import { MicrophoneRefusedError } from '../../base/platform/microphonePort'
import { type Dictation, dictate } from './dictate'
import { isWithoutTranscriber } from './isWithoutTranscriber'
import { recordingPlayer } from './player/recordingPlayer'

/** Writes what the person says behind the words of a field. */
export function useDictation({ text, onText }: { text: string; onText(text: string): void }) {
  const [isListening, setListening] = useState(false)
  const [problem, setProblem] = useState<string | null>(null)
  const running = useRef<Dictation | null>(null)
  useEffect(() => () => running.current?.leave(), [])

  function start(): void {
    if (!voiceMayStart()) return
    const before = text.trimEnd()
    recordingPlayer.pause()
    setProblem(null)
    setListening(true)
    running.current = dictate({
      openMicrophone,
      askSession: api.askLiveTranscription,
      onTranscript: (transcript) => onText(before === '' ? transcript : `${before} ${transcript}`),
      onEnd(why) {
        setListening(false)
        if (why !== null) setProblem(problemOf(why))
      },
    })
  }

  return {
    isListening,
    problem,
    toggle: () => (isListening ? running.current?.end() : start()),
    /** For when the person goes on typing, which more words would overwrite. */
    leave: () => running.current?.leave(),
  }
}

function problemOf(why: unknown): string {
  const transcript = (still: string) => failure({ verb: 'listen', still })
  if (why instanceof MicrophoneRefusedError) return transcript('the microphone isn’t allowed')
  if (isWithoutTranscriber(why)) return transcript('no transcriber here, but you can type')
  return transcript('you can still type')
}
