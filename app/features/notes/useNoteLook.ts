import type { NotePageRow } from '@fendles/client/reads/notePage'
import { useAuth } from '../../base/account/auth'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import type { NoteLook } from '../../parts/editor/NoteOnPage'
import { noteDateLineWithState } from '../../parts/notes/noteDateLine'
import { writerOf } from './writer'

type Known = {
  initialOffset: number | null
  textScale: number | null
  /** Whether everything is read that stands above or among the words. */
  areSectionsKnown: boolean
}

/** How the editor opens a note. Null while something is unknown that would move the words later. */
export function useNoteLook(note: NotePageRow | undefined, known: Known): NoteLook | null {
  const { initialOffset, textScale, areSectionsKnown } = known
  const person = useAuth()
  const zone = useActiveTimezone()
  if (!note || initialOffset === null || textScale === null || !areSectionsKnown) return null
  return {
    initialOffset,
    options: {
      textScale,
      placeholder: 'Write something',
      person: person ? writerOf(person) : undefined,
      head: { titlePlaceholder: 'Title', dateLine: noteDateLineWithState(note, zone) },
    },
  }
}
