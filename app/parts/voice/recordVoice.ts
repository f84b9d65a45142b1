import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  beginRecording,
  forgetRecordingDraft,
} from '@fendles/client/writes/recordings/recordingDrafts'
import type { NewRecording } from '@fendles/client/writes/recordings/saveRecording'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { type LiveTranscript, NOTHING_HEARD } from '@fendles/core/recordings/liveTranscript'
import { nextMeterLevel, soundLevel } from '@fendles/core/recordings/soundLevel'
import { createListeners } from '@fendles/core/values/createListeners'
import type { LiveTranscription } from '@fendles/core/wire/liveTranscription'
import {
  MicrophoneRefusedError,
  type OpenMicrophone,
} from '../../base/platform/sound/microphonePort'
import { holdUpdateRestart } from '../../base/platform/updates/restartHold'
import { createSoundFile } from './createSoundFile'
import { transcribeLive } from './transcribeLive'

/** A finished recording. Its sound file is at `soundPath(recordingId)`. */
export type Take = Omit<NewRecording, 'noteId'>

export type VoiceProblem =
  /** The person hasn't allowed the app to use the microphone. */
  | 'refused'
  | 'no microphone'
  /** The device is full. What was recorded until then is kept. */
  | 'no room'

export type VoiceState = {
  /** "interrupted" by a phone call or a problem with the microphone, "paused" by the person. */
  phase: 'starting' | 'recording' | 'interrupted' | 'paused' | 'ending' | 'ended'
  problem: VoiceProblem | null
  seconds: number
  /** No sound for a while. The microphone may be covered or switched off. */
  isSilent: boolean
  liveTranscript: LiveTranscript
  /** The error that ended the live transcript, or null. */
  transcriptLost: unknown
}

export type Voice = ReturnType<typeof recordVoice>

type Options = {
  client: Pick<LibraryClient, 'files' | 'write'>
  /** The note might not be saved yet. */
  noteId: NoteId
  openMicrophone: OpenMicrophone
  askSession(): Promise<LiveTranscription>
}

/** Below this volume for `SILENT_SECONDS`, a recording counts as silent. */
const QUIET_LEVEL = 0.08
const SILENT_SECONDS = 5

/** Starts recording immediately. */
export function recordVoice({ client, noteId, openMicrophone, askSession }: Options) {
  const recordingId = newId()
  const recordedAt = isoNow()
  const listeners = createListeners()
  const levels = createListeners<[level: number]>()
  const allowRestart = holdUpdateRestart()
  let level = 0
  let sampleCount = 0
  let lastHeardAt = 0
  let closeMicrophone = () => {}
  let state: VoiceState = {
    phase: 'starting',
    problem: null,
    seconds: 0,
    isSilent: false,
    liveTranscript: NOTHING_HEARD,
    transcriptLost: null,
  }

  const sound = createSoundFile(client.files, recordingId, () => set({ problem: 'no room' }))
  const transcript = transcribeLive({
    askSession,
    onTranscript: (liveTranscript) => set({ liveTranscript }),
    onLost: (transcriptLost) => set({ transcriptLost }),
  })
  // Registers the recording, so that it can be recovered after a crash. If this fails, recording continues anyway.
  const registered = client
    .write(beginRecording, { recordingId, noteId, recordedAt })
    .catch(() => {})
  void listen()

  function set(change: Partial<VoiceState>): void {
    state = { ...state, ...change }
    if (state.phase === 'ended') allowRestart()
    listeners.tell()
  }

  async function listen(): Promise<void> {
    try {
      const close = await openMicrophone({ onSound, onLost: () => suspend('interrupted') })
      // Recording was ended while the microphone was still starting.
      if (state.phase !== 'starting') return close()
      closeMicrophone = close
      set({ phase: 'recording' })
    } catch (error) {
      if (state.phase !== 'starting') return
      const isRefused = error instanceof MicrophoneRefusedError
      set({ phase: 'interrupted', problem: isRefused ? 'refused' : 'no microphone' })
    }
  }

  function onSound(samples: Int16Array): void {
    if (state.phase !== 'recording') return
    const loudness = soundLevel(samples)
    sound.add(samples, loudness)
    transcript.add(samples)
    level = nextMeterLevel(level, loudness, (samples.length / TRANSCRIBE_SAMPLE_RATE) * 1000)
    levels.tell(level)
    sampleCount += samples.length
    if (loudness > QUIET_LEVEL) lastHeardAt = sampleCount
    const seconds = Math.floor(sampleCount / TRANSCRIBE_SAMPLE_RATE)
    const isSilent = sampleCount - lastHeardAt > SILENT_SECONDS * TRANSCRIBE_SAMPLE_RATE
    if (seconds !== state.seconds || isSilent !== state.isSilent) set({ seconds, isSilent })
  }

  function suspend(phase: 'interrupted' | 'paused'): void {
    if (state.phase === 'recording') stopListening(phase)
  }

  function stopListening(phase: 'interrupted' | 'paused' | 'ending'): void {
    closeMicrophone()
    closeMicrophone = () => {}
    set({ phase })
  }

  return {
    getSnapshot: () => state,
    subscribe: listeners.subscribe,
    subscribeLevel: levels.subscribe,

    pause: () => suspend('paused'),

    /** Continues after a pause or a call, or tries again after a microphone problem. */
    resume(): void {
      if (state.phase !== 'interrupted' && state.phase !== 'paused') return
      set({ phase: 'starting', problem: null })
      void listen()
    },

    /** Null if nothing was recorded. */
    async end(): Promise<Take | null> {
      stopListening('ending')
      const [isWhole, soundFile] = await Promise.all([transcript.end(), sound.finish(), registered])
      set({ phase: 'ended' })
      if (!soundFile) {
        await sound.remove()
        await client.write(forgetRecordingDraft, recordingId)
        return null
      }
      const { settled, settledUntilMs } = state.liveTranscript
      // With "some", the server adds what was said after `liveWordsEndMs`.
      const live = isWhole ? 'all' : 'some'
      const liveWords = settled === '' ? 'none' : live
      return {
        recordingId,
        recordedAt,
        ...soundFile,
        liveWords,
        liveWordsEndMs: liveWords === 'some' ? settledUntilMs : null,
      }
    },

    async discard(): Promise<void> {
      stopListening('ending')
      transcript.close()
      set({ phase: 'ended' })
      await sound.remove()
      await registered
      await client.write(forgetRecordingDraft, recordingId)
    },
  }
}
