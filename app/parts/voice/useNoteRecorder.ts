import { haptic } from '@fendles/design/motion/haptics'
import { useNavigation } from 'expo-router'
import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { AppState } from 'react-native'
import { useOnCovered } from '../../base/frame/navigation/useOnCovered'
import { useClient } from '../../base/library/useClient'
import { voiceMayStart } from '../../base/person/voiceGate'
import {
  createNoteRecorder,
  type NoteRecorder,
  type SpokenNote,
  type Tidying,
} from './createNoteRecorder'
import { recordingPlayer } from './player/recordingPlayer'
import type { VoiceState } from './recordVoice'

export type RecorderOnScreen = {
  recorder: NoteRecorder
  state: VoiceState | null
  tidying: Tidying
  /** Whether the person has left the screen. A recording must not start then, because nobody would notice. */
  isLeft(): boolean
  /** If recording is allowed, calls `open` and records into the note that it returns. */
  start(open: () => SpokenNote | null): void
}

/**
 * Lets a screen record speech into a note. Leaving the screen ends the recording and keeps it, even if the screen stays
 * open below another one, because no other screen shows that the microphone is on.
 */
export function useNoteRecorder(): RecorderOnScreen {
  const client = useClient()
  const [recorder] = useState(createNoteRecorder)
  const state = useSyncExternalStore(recorder.subscribe, recorder.getSnapshot)
  const tidying = useSyncExternalStore(recorder.subscribe, recorder.getTidying)

  useOnCovered(recorder.leave)
  const navigation = useNavigation()
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    // Continues an interrupted recording when the person returns to the app, for example after a phone call.
    const returning = AppState.addEventListener('change', (next) => {
      if (next === 'active' && recorder.getSnapshot()?.phase === 'interrupted') recorder.resume()
    })
    return () => {
      isShown.current = false
      returning.remove()
      recorder.leave()
    }
  }, [recorder])

  const isRecording = state !== null
  useEffect(() => (isRecording ? recordingPlayer.disablePlaying() : undefined), [isRecording])

  return {
    recorder,
    state,
    tidying,
    isLeft: () => !isShown.current || !navigation.isFocused(),
    start(open) {
      const note = voiceMayStart() ? open() : null
      if (!note) return
      recordingPlayer.pause()
      haptic('voiceRecordStart')
      recorder.start(client, note)
    },
  }
}
