import { useAuth } from '../../base/account/auth'
import { useClient } from '../../base/library/useClient'
import type { NoteOptions } from '../../parts/editor/NoteOnPage'
import { writerOf } from './writer'

type Inputs = {
  initialOffset: number | null
  textScale: number | null
  /** Whether everything that appears above or within the text has been loaded. */
  areSectionsKnown: boolean
  mayWrite: boolean
}

/** The options for opening a note. Null until everything is loaded, so that the text won't move. */
export function useNoteOptions(dateLine: string | null, inputs: Inputs): NoteOptions | null {
  const { initialOffset, textScale, areSectionsKnown, mayWrite } = inputs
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
