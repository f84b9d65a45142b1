import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { VOICE_MAX_SECONDS } from '@fendles/core/limits/limits'
import { createListeners } from '@fendles/core/values/createListeners'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import type * as Y from 'yjs'
import { ApiError } from '../../base/api/ApiError'
import { api } from '../../base/api/api'
import { appLog } from '../../base/frame/appLog'
import { showMessage } from '../../base/frame/appMessage'
import { openMicrophone } from '../../base/platform/sound/microphone'
import { createTranscriptWriter, type TranscriptWriter } from './createTranscriptWriter'
import { recordVoice, type Take, type Voice, type VoiceState } from './recordVoice'

/** The note that is being recorded into. It may not be saved yet. */
export type SpokenNote = {
  noteId: NoteId
  doc: Y.Doc
  keep(take: Take): Promise<void>
  /** Called when nothing more will be written into the note. */
  close?(): void
}

export type NoteRecorder = ReturnType<typeof createNoteRecorder>

/** Whether a transcript is being cleaned up or has been. */
export type Tidying = 'under way' | 'done' | null

type Running = {
  voice: Voice
  note: SpokenNote
  transcript: TranscriptWriter
  ending: Promise<void> | null
  /** Whether it ends because the person has left the screen. */
  isLeft: boolean
  /** Lets the library close without waiting for this recording. */
  letClose(): void
}

/** Makes recordings for a note, one after the other, and writes the live transcript into the note. */
export function createNoteRecorder() {
  const { subscribe, tell } = createListeners()
  let running: Running | null = null
  let tidying: Tidying = null
  let tidyingCount = 0

  function follow(recording: Running): void {
    const { voice, transcript } = recording
    let lastTranscript = voice.getSnapshot().liveTranscript
    voice.subscribe(() => {
      const { liveTranscript, seconds, problem } = voice.getSnapshot()
      if (liveTranscript !== lastTranscript) transcript.show(liveTranscript)
      lastTranscript = liveTranscript
      if (problem === 'no room' || seconds >= VOICE_MAX_SECONDS) void finish()
      tell()
    })
  }

  function finish(): Promise<void> {
    if (!running) return Promise.resolve()
    // Sets `ending` before `end` runs, because `end` can trigger an event that calls `finish` again.
    running.ending ??= Promise.resolve(running).then(end)
    return running.ending
  }

  async function end(recording: Running): Promise<void> {
    const { voice, note, transcript } = recording
    const isCutOff = voice.getSnapshot().problem === 'no room'
    try {
      const take = await voice.end()
      const { settled } = voice.getSnapshot().liveTranscript
      transcript.finish(settled)
      if (take) await note.keep(take)
      if (isCutOff) showMessage({ kind: 'failure', text: take ? CUT_OFF : NO_ROOM })
      else if (take && recording.isLeft) showMessage({ kind: 'receipt', text: STOPPED })
      // Saving the note doesn't wait for the cleaned-up text, which is written into it later.
      void tidy(settled, transcript).then(note.close)
    } catch (error) {
      appLog.error('voice.save', { cause: String(error) })
      showMessage({ kind: 'failure', text: NOT_SAVED })
      note.close?.()
    }
    forget(recording)
  }

  async function tidy(heard: string, transcript: TranscriptWriter): Promise<void> {
    if (heard === '') return
    tidyingCount++
    setTidying('under way')
    const isDone = await replaceWithTidied(heard, transcript)
    tidyingCount--
    if (tidyingCount === 0) setTidying(isDone ? 'done' : null)
  }

  function setTidying(next: Tidying): void {
    tidying = next
    tell()
  }

  function forget(recording: Running): void {
    if (running !== recording) return
    recording.letClose()
    running = null
    tell()
  }

  return {
    getSnapshot: (): VoiceState | null => running?.voice.getSnapshot() ?? null,
    getTidying: () => tidying,
    subscribe,
    subscribeLevel: (listener: (level: number) => void): (() => void) =>
      running?.voice.subscribeLevel(listener) ?? (() => {}),

    start(
      client: Pick<LibraryClient, 'files' | 'write' | 'saveBeforeClosing'>,
      note: SpokenNote,
    ): void {
      if (running) return
      const { noteId, doc } = note
      const askSession = api.askLiveTranscription
      const voice = recordVoice({ client, noteId, openMicrophone, askSession })
      running = {
        voice,
        note,
        transcript: createTranscriptWriter(doc.getText('body')),
        ending: null,
        isLeft: false,
        letClose: client.saveBeforeClosing(finish),
      }
      follow(running)
      tell()
    },

    pause: () => running?.voice.pause(),
    resume: () => running?.voice.resume(),

    /** Resolves when the recording and its text have been added to the note, or adding them has failed. */
    finish,

    /** Like `finish`, but tells the person that the recording has ended. They may think that it continues. */
    leave(): void {
      if (!running || running.ending) return
      running.isLeft = true
      void finish()
    },

    async discard(): Promise<void> {
      const recording = running
      if (!recording) return
      // The recording is already being added to the note, so it can only be deleted there.
      if (recording.ending) return recording.ending
      recording.ending = recording.voice.discard()
      recording.transcript.finish('')
      forget(recording)
      recording.note.close?.()
      await recording.ending
    },
  }
}

/**
 * Replaces the transcript with a cleaned-up version, without "um" and with punctuation, unless the person has edited
 * it.
 */
async function replaceWithTidied(heard: string, transcript: TranscriptWriter): Promise<boolean> {
  try {
    const { text } = await api.tidySpeech(heard)
    if (text.trim() === '') throw new Error('The cleaned-up transcript is empty.')
    return transcript.finish(text.trim())
  } catch (error) {
    // A server without a language model answers 501. People who use it don't expect cleaned-up transcripts.
    const isExpected = error instanceof ApiError && error.status === 501
    if (!isExpected) showMessage({ kind: 'failure', text: NOT_TIDIED })
    return false
  }
}

const STOPPED = receipt({ did: 'Recording stopped and saved' })
const NO_ROOM = failure({ verb: 'record', object: 'anything', detail: 'this device is full' })
const CUT_OFF = failure({
  verb: 'keep',
  object: 'listening',
  detail: 'this device is full, but what you said so far is saved',
})
const NOT_SAVED = failure({
  verb: 'save',
  object: 'that recording',
  detail: 'this device keeps it and tries again when the app next starts',
})
const NOT_TIDIED = failure({ verb: 'clean up', object: 'your words', detail: 'kept as spoken' })
