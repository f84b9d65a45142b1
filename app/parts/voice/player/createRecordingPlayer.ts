import type { OpenSound, Sound, SoundNews } from '@fendles/app/base/platform/sound/soundPort'
import type { NoteId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import {
  type RecordingPosition,
  recordingAfter,
  recordingPositionAt,
  secondsAt,
  type TimedRecording,
  type Timeline,
  timelineOf,
} from './timeline'

export type PlayedNote = {
  noteId: NoteId
  title: string
  /** In the order in which they are played. */
  recordings: readonly TimedRecording[]
}

type Playback = {
  noteId: NoteId
  at: RecordingPosition
  /** "missing": the sound couldn't be loaded, for example because it isn't on this device and there is no network. */
  phase: 'loading' | 'playing' | 'paused' | 'missing'
  timeline: Timeline
  /** The position within all recordings of the note. */
  seconds: number
}

type PlayerState = { note: PlayedNote; at: RecordingPosition; phase: Playback['phase'] }

type Ports = {
  openSound: OpenSound
  findSound(recordingId: string, noteId: NoteId): Promise<string>
}

export type RecordingPlayer = ReturnType<typeof createRecordingPlayer>

/** Plays the recordings of a note one after the other. Only one note plays at a time. */
export function createRecordingPlayer({ openSound, findSound }: Ports) {
  const playback = createObservableValue<Playback | null>(null)
  let current: PlayerState | null = null
  let sound: Sound | null = null
  /** Null if the sound of the current recording isn't loaded. */
  let loadedId: string | null = null
  /** The lengths reported by the sound files, in milliseconds. Used for recordings without a stored length. */
  const heardLengths = new Map<string, number>()
  /** Increases with every request, so that an older one is dropped if its sound loads too late. */
  let newest = 0
  /** True while the person is making a recording, because the microphone would pick up the sound. */
  let isDisabled = false

  function set(next: PlayerState | null): void {
    current = next
    playback.set(next && playbackOf(next))
  }

  async function start(note: PlayedNote, at: RecordingPosition): Promise<void> {
    const request = ++newest
    loadedId = null
    sound?.pause()
    set({ note, at, phase: 'loading' })
    try {
      const address = await findSound(at.recordingId, note.noteId)
      if (request !== newest) return
      sound ??= openSound(hear)
      await sound.load({ address, title: note.title, seconds: at.seconds })
      if (request !== newest) return
      loadedId = at.recordingId
      sound.play()
      set({ note, at, phase: 'playing' })
    } catch {
      if (request === newest) set({ note, at, phase: 'missing' })
    }
  }

  function withLengths(note: PlayedNote): PlayedNote {
    const recordings = note.recordings.map(({ id, durationMs }) => ({
      id,
      durationMs: durationMs || (heardLengths.get(id) ?? null),
    }))
    return { ...note, recordings }
  }

  function hear({ isPaused, isOver, seconds, length }: SoundNews): void {
    // Until the next sound has loaded, events still come from the previous one.
    if (!current || loadedId === null) return
    const { recordingId } = current.at
    if (length > 0) heardLengths.set(recordingId, length * 1000)
    const note = withLengths(current.note)
    if (!isOver) {
      set({ note, at: { recordingId, seconds }, phase: isPaused ? 'paused' : 'playing' })
      return
    }
    const timeline = timelineOf(note.recordings)
    const next = recordingAfter(timeline, recordingId)
    if (next) {
      void start(note, { recordingId: next, seconds: 0 })
      return
    }
    // Players stop slightly before the stored length. The position is set to the very end, so that the next `play`
    // starts over instead of playing the last few milliseconds.
    const end = recordingPositionAt(timeline, timeline.totalSeconds)
    if (end) set({ note, at: end, phase: 'paused' })
  }

  function moveSilently(note: PlayedNote, at: RecordingPosition): void {
    if (sound && at.recordingId === loadedId) sound.seek(at.seconds)
    else loadedId = null
    set({ note, at, phase: 'paused' })
  }

  function stop(): void {
    newest++
    sound?.close()
    sound = null
    loadedId = null
    set(null)
  }

  return {
    getSnapshot: playback.get,
    subscribe: playback.subscribe,

    /**
     * Plays a note from the given second. Without one, continues from the last position, or starts over if the note
     * has played to the end.
     */
    play(wanted: PlayedNote, seconds?: number): void {
      const note = withLengths(wanted)
      const timeline = timelineOf(note.recordings)
      const lastPosition =
        current?.note.noteId === note.noteId ? secondsAt(timeline, current.at) : 0
      const from = seconds ?? (lastPosition < timeline.totalSeconds ? lastPosition : 0)
      const at = recordingPositionAt(timeline, from)
      if (!at) return
      if (isDisabled) {
        moveSilently(note, at)
        return
      }
      if (!sound || at.recordingId !== loadedId) {
        void start(note, at)
        return
      }
      if (at.seconds !== current?.at.seconds) sound.seek(at.seconds)
      sound.play()
      set({ note, at, phase: 'playing' })
    },

    /** Sets the position from which the note will play. Does nothing while something is playing or loading. */
    setPosition(at: RecordingPosition, wanted: PlayedNote): void {
      if (current?.phase === 'playing' || current?.phase === 'loading') return
      stop()
      set({ note: withLengths(wanted), at, phase: 'paused' })
    },

    pause(): void {
      newest++
      sound?.pause()
      if (current) set({ ...current, phase: 'paused' })
    },

    /** Disables playing until the returned function is called. The position can still be changed. */
    disablePlaying(): () => void {
      isDisabled = true
      newest++
      sound?.pause()
      if (current) set({ ...current, phase: 'paused' })
      return () => {
        isDisabled = false
      }
    },

    /** Seeking to a recording that isn't loaded loads and plays it, even if playback was paused. */
    seek(seconds: number): void {
      if (!current) return
      const at = recordingPositionAt(timelineOf(current.note.recordings), seconds)
      if (!at) return
      if (isDisabled) {
        moveSilently(current.note, at)
        return
      }
      if (!sound || at.recordingId !== loadedId) {
        void start(current.note, at)
        return
      }
      sound.seek(at.seconds)
      set({ ...current, at })
    },

    /** Call this when a note's recordings have changed, so that a new one can be played too. */
    updateNote(note: PlayedNote): void {
      if (current?.note.noteId === note.noteId) set({ ...current, note: withLengths(note) })
    },

    stop,
    stopNote(noteId: NoteId): void {
      if (current?.note.noteId === noteId) stop()
    },
  }
}

function playbackOf({ note, at, phase }: PlayerState): Playback {
  const timeline = timelineOf(note.recordings)
  return { noteId: note.noteId, at, phase, timeline, seconds: secondsAt(timeline, at) }
}
