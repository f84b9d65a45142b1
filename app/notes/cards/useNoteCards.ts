import { type NoteCardTab, noteCardTabs } from './noteCardTabs'
import { useNoteSource } from './source/useNoteSource'
import { useNoteTasks } from './tasks/useNoteTasks'
import { useNoteThings } from './things/useNoteThings'

/** The cards of a note. They come and go with what the library knows of it. */
export function useNoteCards(noteId: string): NoteCardTab[] {
  const { data: source } = useNoteSource(noteId)
  const { data: things } = useNoteThings(noteId)
  const { tasks, subNotes } = useNoteTasks(noteId).data
  return noteCardTabs({ source, tasks: tasks.length + subNotes.length, things })
}
