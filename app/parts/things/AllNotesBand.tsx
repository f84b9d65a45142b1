import type { NoteOfThing } from '@fendles/client/reads/things/notesOfThing'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { numberWording } from '@fendles/core/wording/count'
import { factLine } from '@fendles/core/wording/factLine'
import { useMoment } from '../../base/dates/useMoment'
import { DocumentBand } from '../documents/DocumentBand'
import { NoteOfThingRow } from '../documents/NoteOfThingRow'
import { ManyNotes } from './ManyNotes'
import { dayToken } from './thingDates'

/** All notes that mention a thing. */
export function AllNotesBand({ page: { thing, notes } }: { page: ThingOnPage }) {
  const moment = useMoment()
  if (notes.length === 0) return null
  return (
    <DocumentBand label={`Sources · ${numberWording(notes.length)}`} testID="saving-notes">
      <ManyNotes
        thingId={thing.thingId}
        rows={notes}
        renderRow={(note) => (
          <NoteOfThingRow
            key={note.noteId}
            note={note}
            meta={factLine([noteNoun(note), dayToken(note.createdAt, moment)]) ?? ''}
          />
        )}
      />
    </DocumentBand>
  )
}

const NOUNS = new Map([
  ['voice', 'voice note'],
  ['import', 'import'],
])

function noteNoun({ source }: NoteOfThing): string {
  return NOUNS.get(source) ?? 'note'
}
