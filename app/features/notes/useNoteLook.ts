import { useAuth } from '../../base/account/auth'
import { useClient } from '../../base/library/useClient'
import type { NoteLook } from '../../parts/editor/NoteOnPage'
import { writerOf } from './writer'

type Known = {
  initialOffset: number | null
  textScale: number | null
  /** Whether everything is read that stands above or among the words. */
  areSectionsKnown: boolean
  /** False for another person's note that one can only read. */
  mayWrite: boolean
}

/** How the editor opens a note. Null while something is unknown that would move the words later. */
export function useNoteLook(dateLine: string | null, known: Known): NoteLook | null {
  const { initialOffset, textScale, areSectionsKnown, mayWrite } = known
  const person = useAuth()
  const { userId } = useClient()
  if (dateLine === null || initialOffset === null || textScale === null || !areSectionsKnown)
    return null
  return {
    initialOffset,
    options: {
      textScale,
      placeholder: mayWrite ? 'Write something' : '',
      person: person && userId ? writerOf(person, userId) : undefined,
      head: { titlePlaceholder: mayWrite ? 'Title' : '', dateLine },
    },
  }
}
