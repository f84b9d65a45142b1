import { useMoment } from '@fendles/app/base/dates/useMoment'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { SavingNoteRow } from '@fendles/app/parts/documents/SavingNoteRow'
import { ManyNotes } from '@fendles/app/parts/things/ManyNotes'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import type { NoteOfThing } from '@fendles/client/reads/notesOfThing'
import type { ThingId } from '@fendles/core/ids/recordId'

/** The notes about an event, or about its series. */
export function EventNotes({
  eventId,
  notes,
}: {
  eventId: ThingId
  notes: readonly NoteOfThing[]
}) {
  const moment = useMoment()
  if (notes.length === 0) return null
  return (
    <DocumentBand label="Notes" testID="event-notes">
      <ManyNotes
        thingId={eventId}
        rows={notes}
        renderRow={(note) => (
          <SavingNoteRow
            key={note.noteId}
            note={note}
            meta={dayToken(note.createdAt, moment) ?? ''}
          />
        )}
      />
    </DocumentBand>
  )
}
