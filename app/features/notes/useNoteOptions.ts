import type { ReadingPlace } from '@fendles/core/editor-messages/readingPlace'
import { useAuth } from '../../base/account/auth'
import { useClient } from '../../base/library/useClient'
import type { NoteOptions } from '../../parts/editor/NoteOnPage'
import { writerOf } from './writer'

type Inputs = {
  initialPlace: ReadingPlace | null | undefined
  textScale: number | null
  /** Whether everything that appears above or within the text has been loaded. */
  areSectionsKnown: boolean
  mayWrite: boolean
}

/** The options for opening a note. Null until everything is loaded, so that the text won't move. */
export function useNoteOptions(dateLine: string | null, inputs: Inputs): NoteOptions | null {
  const { initialPlace, textScale, areSectionsKnown, mayWrite } = inputs
  const person = useAuth()
  const { userId } = useClient()
  if (dateLine === null || initialPlace === undefined || textScale === null || !areSectionsKnown)
    return null
  return {
    initialPlace,
    options: {
      textScale,
      placeholder: mayWrite ? 'Write something' : '',
      person: person && userId ? writerOf(person, userId) : undefined,
      head: { titlePlaceholder: mayWrite ? 'Title' : '', dateLine },
    },
  }
}
