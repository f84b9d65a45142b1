import { useMoment } from '@fendles/app/base/dates/useMoment'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { NoteOfThingRow } from '@fendles/app/parts/documents/NoteOfThingRow'
import { ManyNotes } from '@fendles/app/parts/things/ManyNotes'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import type { NoteOfThing } from '@fendles/client/reads/things/notesOfThing'
import type { ThingId } from '@fendles/core/ids/recordId'

export function EventNotes({
  eventId,
  notes,
}: {
  eventId: ThingId
  /** Includes notes about the whole series if the event repeats. */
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
          <NoteOfThingRow
            key={note.noteId}
            note={note}
            meta={dayToken(note.createdAt, moment) ?? ''}
          />
        )}
      />
    </DocumentBand>
  )
}
