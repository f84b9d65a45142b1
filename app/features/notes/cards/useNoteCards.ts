import type { NoteId } from '@fendles/core/ids/recordId'
import { useNoteRecordings } from '../recordings/useNoteRecordings'
import { type NoteCardTab, noteCardTabs } from './noteCardTabs'
import { useOwnPlace } from './places/useOwnPlace'
import { useNoteRelated } from './related/useNoteRelated'
import { useRelatedSearch } from './related/useRelatedSearch'
import { useNoteSource } from './source/useNoteSource'
import { useNoteTasks } from './tasks/useNoteTasks'
import { useNoteThings } from './things/useNoteThings'

export function useNoteCards(noteId: NoteId): NoteCardTab[] {
  const { data: source } = useNoteSource(noteId)
  const { data: recordings } = useNoteRecordings(noteId)
  const things = useNoteThings(noteId)
  const ownPlace = useOwnPlace(noteId, things)
  const { tasks, subNotes } = useNoteTasks(noteId)
  const { data: related, isFetched, isError } = useNoteRelated(noteId)
  const isWorking = useRelatedSearch(noteId, { hasNone: isFetched && related.length === 0 })
  return noteCardTabs({
    source,
    recordings: recordings.length,
    tasks: tasks.length + subNotes.length,
    things,
    isPlace: ownPlace !== null,
    related: { count: related.length, isError, isWorking },
  })
}
