import type { NoteId } from '@fendles/core/ids/recordId'
import { RecordingOnCard } from './RecordingOnCard'
import { useNoteRecordings } from './useNoteRecordings'

/** What is said in the recordings of a note. They are played above it. */
export function RecordingCard({ noteId }: { noteId: NoteId }) {
  const { data: recordings } = useNoteRecordings(noteId)
  return recordings.map((recording) => (
    <RecordingOnCard key={recording.id} noteId={noteId} recording={recording} />
  ))
}
