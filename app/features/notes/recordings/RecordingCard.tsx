import type { NoteId } from '@fendles/core/ids/recordId'
import { RecordingOnCard } from './RecordingOnCard'
import { useNoteRecordings } from './useNoteRecordings'

/** Shows the transcripts of a note's recordings. `PlaybackStrip` plays the recordings. */
export function RecordingCard({ noteId }: { noteId: NoteId }) {
  const { data: recordings } = useNoteRecordings(noteId)
  return recordings.map((recording) => (
    <RecordingOnCard key={recording.id} noteId={noteId} recording={recording} />
  ))
}
