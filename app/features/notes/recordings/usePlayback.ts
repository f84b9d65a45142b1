import { useRead } from '@fendles/app/base/library/useRead'
import type { PlayedNote } from '@fendles/app/parts/voice/player/createRecordingPlayer'
import { recordingPlayer } from '@fendles/app/parts/voice/player/recordingPlayer'
import { timelineOf } from '@fendles/app/parts/voice/player/timeline'
import { notePageRead } from '@fendles/client/reads/notes/notePage'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useSyncExternalStore } from 'react'
import { type NoteRecording, useNoteRecordings } from './useNoteRecordings'

type Played = Omit<PlayedNote, 'recordings'> & { recordings: NoteRecording[] }

export function usePlayedNote(noteId: NoteId): Played {
  const { data: recordings } = useNoteRecordings(noteId)
  const { data: notes } = useRead(notePageRead(noteId))
  return { noteId, title: notes[0]?.title || 'Recording', recordings }
}

export function usePlayback({ noteId, title, recordings }: PlayedNote) {
  useEffect(() => {
    // The list is empty until the recordings have been loaded.
    if (recordings.length > 0) recordingPlayer.updateNote({ noteId, title, recordings })
  }, [noteId, title, recordings])
  const playback = useSyncExternalStore(recordingPlayer.subscribe, () => {
    const latest = recordingPlayer.getSnapshot()
    return latest?.noteId === noteId ? latest : null
  })
  const { phase = 'paused', seconds = 0 } = playback ?? {}
  const { totalSeconds } = playback?.timeline ?? timelineOf(recordings)
  return { phase, seconds, totalSeconds, isBegun: playback !== null }
}
