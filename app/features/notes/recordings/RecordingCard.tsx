import type { NoteId } from '@fendles/core/ids/recordId'
import { RecordingOnCard } from './RecordingOnCard'
import { useNoteRecordings } from './useNoteRecordings'

/** Doesn't contain the player, which is above the card. */
export function RecordingCard({ noteId }: { noteId: NoteId }) {
  const { data: recordings } = useNoteRecordings(noteId)
  return recordings.map((recording) => (
    <RecordingOnCard key={recording.id} noteId={noteId} recording={recording} />
  ))
}
