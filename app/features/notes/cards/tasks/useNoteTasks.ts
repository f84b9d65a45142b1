import { useRead } from '@fendles/app/base/library/useRead'
import { useHeldWhileTicking } from '@fendles/app/parts/tasks/freshTicks'
import { subNoteOf, subNotesRead } from '@fendles/client/reads/notes/subNotes'
import { noteTasksRead } from '@fendles/client/reads/tasks/taskReads'
import type { NoteId } from '@fendles/core/ids/recordId'
import { taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { distinctTasks } from './distinctTasks'

/** A note's tasks, and its sub-notes, which are listed among them. */
export function useNoteTasks(noteId: NoteId) {
  const tasks = useRead(noteTasksRead(noteId), (rows) => distinctTasks(rows.map(taskRowFromRead)))
  const subNotes = useRead(subNotesRead(noteId), (rows) => rows.map(subNoteOf))
  return {
    // While the person ticks tasks, the rows stay where they are.
    ...useHeldWhileTicking({ tasks: tasks.data, subNotes: subNotes.data }),
    isFetched: tasks.isFetched && subNotes.isFetched,
  }
}
