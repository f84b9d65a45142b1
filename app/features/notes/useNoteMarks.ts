import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import { buildThingOnNote, thingsOnNoteRead } from '@fendles/client/reads/things/thingsOnNote'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { openThing } from '../../base/frame/navigation/openThing'
import { useRead } from '../../base/library/useRead'
import { thingHighlights } from './cards/things/thingHighlights'
import { useNoteDates } from './dates/useNoteDates'

type Page = {
  isWriting: boolean
  isShown: boolean
}

/** The highlighted ranges in a note's text: dates, and names of things in the library. */
export function useNoteMarks(noteId: NoteId, { isWriting, isShown }: Page) {
  // Wait until the text is visible, because finding the dates in a long note would delay it. Don't
  // look for marks while the person types either: the database doesn't have the latest text yet,
  // and the editor moves the existing marks itself.
  const {
    data: [note],
  } = useRead(isShown && !isWriting ? noteTextRead(noteId) : null)
  const { data: things } = useRead(isShown ? thingsOnNoteRead(noteId) : null, (rows) =>
    rows.map(buildThingOnNote),
  )
  const dates = useNoteDates(noteId, note)
  return {
    /** Null while the existing marks should stay. */
    marks: note ? [...dates.marks, ...thingHighlights(note.content, things)] : null,
    handleMessage(message: PageMessage): void {
      if (message.type === 'date-press') dates.press(message.at)
      if (message.type !== 'thing-press') return
      const thing = things.find(({ thingId }) => thingId === message.id)
      if (thing) openThing(thing)
    },
  }
}
