import { liveTranscriptText } from '@fendles/core/recordings/liveTranscript'
import { createListeners } from '@fendles/core/values/createListeners'
import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { useEffect, useRef, useState } from 'react'
import { isAiConsentRequired } from '../../base/api/aiConsent'
import { api } from '../../base/api/api'
import { useOnCovered } from '../../base/frame/navigation/useOnCovered'
import { useClient } from '../../base/library/useClient'
import { openAiSettings } from '../../base/person/aiOffMessage'
import { voiceMayStart } from '../../base/person/voiceGate'
import { openAppSettings } from '../../base/platform/appSettings'
import { openMicrophone } from '../../base/platform/sound/microphone'
import { MicrophoneRefusedError } from '../../base/platform/sound/microphonePort'
import { type Dictation, dictate, LastWordsLostError } from './dictate'
import { isWithoutTranscriber } from './isWithoutTranscriber'
import { recordingPlayer } from './player/recordingPlayer'

type DictationProblem = { text: string; action?: { label: string; onPress(): void } }

const toSettings = openAppSettings ? { label: 'Settings', onPress: openAppSettings } : undefined

/** Adds dictated words to the end of a field's text. */
export function useDictation({ text, onText }: { text: string; onText(text: string): void }) {
  const client = useClient()
  const [phase, setPhase] = useState<'off' | 'listening' | 'ending'>('off')
  const [unsettled, setUnsettled] = useState('')
  const [levels] = useState(() => createListeners<[level: number]>())
  const [problem, setProblem] = useState<DictationProblem | null>(null)
  const running = useRef<Dictation | null>(null)
  useEffect(() => () => running.current?.cancel(), [])
  useOnCovered(() => running.current?.end())

  function start(): void {
    if (!voiceMayStart()) return
    const before = text.trimEnd()
    recordingPlayer.pause()
    setProblem(null)
    setPhase('listening')
    running.current = dictate({
      client,
      openMicrophone,
      askSession: api.askLiveTranscription,
      onTranscript(heard) {
        const transcript = liveTranscriptText(heard)
        onText(before === '' ? transcript : `${before} ${transcript}`)
        setUnsettled(heard.unsettled)
      },
      onLevel: levels.tell,
      onEnding: () => setPhase('ending'),
      onEnd(why) {
        setPhase('off')
        setUnsettled('')
        if (why !== null) setProblem(problemOf(why))
      },
    })
  }

  return {
    phase,
    /** Stays true after the microphone is off, until the last words have arrived. */
    isListening: phase !== 'off',
    problem,
    /** The end of the text, which may still change. */
    unsettled,
    subscribeLevel: levels.subscribe,
    toggle: () => (phase === 'off' ? start() : running.current?.end()),
    /** Stops listening. Call this when the person types, because dictated words would overwrite the typed text. */
    cancel(): void {
      running.current?.cancel()
      setProblem(null)
    },
  }
}

function problemOf(why: unknown): DictationProblem {
  const cannotListen = (detail: string) => ({ text: failure({ verb: 'listen', detail }) })
  if (why instanceof MicrophoneRefusedError) {
    return { ...cannotListen('the microphone isn’t allowed'), action: toSettings }
  }
  // AI is off, but this device didn't know yet.
  if (isAiConsentRequired(why)) {
    return {
      text: aiOff.needs('Voice'),
      action: { label: ACTION.openSettings, onPress: openAiSettings },
    }
  }
  if (why instanceof LastWordsLostError) {
    return { text: failure({ verb: 'write', object: 'the last words', detail: YOU_CAN_TYPE }) }
  }
  if (isWithoutTranscriber(why))
    return cannotListen('this server can’t transcribe speech yet, but you can type')
  return cannotListen(YOU_CAN_TYPE)
}

const YOU_CAN_TYPE = 'you can still type'
