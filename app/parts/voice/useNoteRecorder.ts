import { haptic } from '@fendles/design/motion/haptics'
import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { AppState } from 'react-native'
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
  /** Null while nobody records. */
  state: VoiceState | null
  tidying: Tidying
  /** Nobody would see any more that it listens. */
  isLeft(): boolean
  /** `open` gives the note to speak into, once it may be. */
  start(open: () => SpokenNote | null): void
}

/** Records into the notes of one screen. Leaving the screen ends a recording, and keeps it. */
export function useNoteRecorder(): RecorderOnScreen {
  const client = useClient()
  const [recorder] = useState(createNoteRecorder)
  const state = useSyncExternalStore(recorder.subscribe, recorder.getSnapshot)
  const tidying = useSyncExternalStore(recorder.subscribe, recorder.getTidying)

  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    // A call may have taken the microphone.
    const returning = AppState.addEventListener('change', (next) => {
      if (next === 'active' && recorder.getSnapshot()?.phase === 'interrupted') recorder.resume()
    })
    return () => {
      isShown.current = false
      returning.remove()
      void recorder.finish()
    }
  }, [recorder])

  const isRecording = state !== null
  useEffect(() => (isRecording ? recordingPlayer.keepSilent() : undefined), [isRecording])

  return {
    recorder,
    state,
    tidying,
    isLeft: () => !isShown.current,
    start(open) {
      const note = voiceMayStart() ? open() : null
      if (!note) return
      recordingPlayer.pause()
      haptic('voiceRecordStart')
      recorder.start(client, note)
    },
  }
}
