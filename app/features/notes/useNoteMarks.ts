import { buildNoteContextThing, noteContextRead } from '@fendles/client/reads/noteContext'
import { noteTextRead } from '@fendles/client/reads/notePage'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { openThing } from '../../base/frame/navigation/openThing'
import { useRead } from '../../base/library/useRead'
import { thingMarks } from './cards/things/thingMarks'
import { useNoteDates } from './dates/useNoteDates'

type Page = {
  isWriting: boolean
  /** Its words can be seen. */
  isShown: boolean
}

/** What is marked in the words of a note: the days and the things of the library that they name. */
export function useNoteMarks(noteId: NoteId, { isWriting, isShown }: Page) {
  // Finding them in a long note would keep its words waiting. While one writes, the marks go with
  // their words, which are ahead of the library.
  const {
    data: [note],
  } = useRead(isShown && !isWriting ? noteTextRead(noteId) : null)
  const { data: things } = useRead(isShown ? noteContextRead(noteId) : null, (rows) =>
    rows.map(buildNoteContextThing),
  )
  const dates = useNoteDates(noteId, note)
  return {
    /** Null while nothing new is known. */
    marks: note ? [...dates.marks, ...thingMarks(note.content, things)] : null,
    hear(message: PageMessage): void {
      if (message.type === 'date-press') dates.press(message.at)
      if (message.type !== 'thing-press') return
      const thing = things.find(({ thingId }) => thingId === message.id)
      if (thing) openThing(thing)
    },
  }
}
