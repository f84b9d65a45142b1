import type { OpenSound, Sound, SoundNews } from '@fendles/app/base/platform/soundPort'
import type { NoteId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import {
  type Moment,
  momentAt,
  recordingAfter,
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
  at: Moment
  /** "missing": the sound is neither here nor to be had from the server. */
  phase: 'loading' | 'playing' | 'paused' | 'missing'
  timeline: Timeline
  /** Of the whole note. */
  seconds: number
}

type Playing = { note: PlayedNote; at: Moment; phase: Playback['phase'] }

type Ports = {
  openSound: OpenSound
  /** Where the sound of a recording is to be played from. */
  findSound(recordingId: string, noteId: NoteId): Promise<string>
}

export type RecordingPlayer = ReturnType<typeof createRecordingPlayer>

/** Plays the recordings of one note at a time, one after the other. */
export function createRecordingPlayer({ openSound, findSound }: Ports) {
  const playback = createWatchedValue<Playback | null>(null)
  let playing: Playing | null = null
  let sound: Sound | null = null
  /** The recording whose sound that is; null while the next one is on its way. */
  let loadedId: string | null = null
  /** In milliseconds, as the sounds themselves tell: for recordings of which nobody else knows. */
  const heardLengths = new Map<string, number>()
  /** Whatever the person wants next overtakes a sound that is still on its way. */
  let newest = 0
  /** Somebody records, who would have it in their recording. */
  let isSilent = false

  function set(next: Playing | null): void {
    playing = next
    playback.set(next && playbackOf(next))
  }

  async function start(note: PlayedNote, at: Moment): Promise<void> {
    const own = ++newest
    loadedId = null
    sound?.pause()
    set({ note, at, phase: 'loading' })
    try {
      const address = await findSound(at.recordingId, note.noteId)
      if (own !== newest) return
      sound ??= openSound(hear)
      await sound.load({ address, title: note.title, seconds: at.seconds })
      if (own !== newest) return
      loadedId = at.recordingId
      sound.play()
      set({ note, at, phase: 'playing' })
    } catch {
      if (own === newest) set({ note, at, phase: 'missing' })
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
    // Until the next sound is there, this is still news of the last one.
    if (!playing || loadedId === null) return
    const { recordingId } = playing.at
    if (length > 0) heardLengths.set(recordingId, length * 1000)
    const note = withLengths(playing.note)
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
    // Players end a little before the length that we know, from where it would only end again.
    const end = momentAt(timeline, timeline.totalSeconds)
    if (end) set({ note, at: end, phase: 'paused' })
  }

  function moveSilently(note: PlayedNote, at: Moment): void {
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
    /** Null while nothing has been played. */
    getSnapshot: playback.get,
    subscribe: playback.subscribe,

    /** Without a second it goes on from where the note was left, and begins anew after its end. */
    play(wanted: PlayedNote, seconds?: number): void {
      const note = withLengths(wanted)
      const timeline = timelineOf(note.recordings)
      const left = playing?.note.noteId === note.noteId ? secondsAt(timeline, playing.at) : 0
      const from = seconds ?? (left < timeline.totalSeconds ? left : 0)
      const at = momentAt(timeline, from)
      if (!at) return
      if (isSilent) {
        moveSilently(note, at)
        return
      }
      if (!sound || at.recordingId !== loadedId) {
        void start(note, at)
        return
      }
      if (at.seconds !== playing?.at.seconds) sound.seek(at.seconds)
      sound.play()
      set({ note, at, phase: 'playing' })
    },

    /** The note then plays from there. What is being heard goes on. */
    standAt(at: Moment, wanted: PlayedNote): void {
      if (playing?.phase === 'playing' || playing?.phase === 'loading') return
      stop()
      set({ note: withLengths(wanted), at, phase: 'paused' })
    },

    pause(): void {
      newest++
      sound?.pause()
      if (playing) set({ ...playing, phase: 'paused' })
    },

    /** Plays nothing until the returned function is called. One can still look for a place in it. */
    keepSilent(): () => void {
      isSilent = true
      newest++
      sound?.pause()
      if (playing) set({ ...playing, phase: 'paused' })
      return () => {
        isSilent = false
      }
    },

    /** Within the recording that is paused, it stays paused. */
    seek(seconds: number): void {
      if (!playing) return
      const at = momentAt(timelineOf(playing.note.recordings), seconds)
      if (!at) return
      if (isSilent) {
        moveSilently(playing.note, at)
        return
      }
      if (!sound || at.recordingId !== loadedId) {
        void start(playing.note, at)
        return
      }
      sound.seek(at.seconds)
      set({ ...playing, at })
    },

    stop,
    /** For a note whose recordings go. */
    stopNote(noteId: NoteId): void {
      if (playing?.note.noteId === noteId) stop()
    },
  }
}

function playbackOf({ note, at, phase }: Playing): Playback {
  const timeline = timelineOf(note.recordings)
  return { noteId: note.noteId, at, phase, timeline, seconds: secondsAt(timeline, at) }
}
