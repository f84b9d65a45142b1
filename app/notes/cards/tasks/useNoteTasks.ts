import { decodeRow } from '@fendles/client/reads/decodeRow'
import { type NotePreview, subNotesRead } from '@fendles/client/reads/noteReads'
import { noteTasksRead } from '@fendles/client/reads/taskReads'
import { notes } from '@fendles/core/schema/notes'
import { type TaskRow, taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { type ReadResult, useRead } from '../../../library/useRead'
import { useHeldWhileTicking } from '../../../tasks/freshTicks'
import { distinctTasks } from './distinctTasks'

export type NoteTasks = { tasks: TaskRow[]; subNotes: NotePreview[] }

/** The tasks of a note, and the notes that stand under it. */
export function useNoteTasks(noteId: string): ReadResult<NoteTasks> {
  const tasks = useRead(noteTasksRead(noteId), (rows) => distinctTasks(rows.map(taskRowFromRead)))
  const subNotes = useRead(subNotesRead(noteId), (rows) => rows.map((row) => decodeRow(notes, row)))
  return {
    data: useHeldWhileTicking({ tasks: tasks.data, subNotes: subNotes.data }),
    isFetched: tasks.isFetched && subNotes.isFetched,
    isError: tasks.isError || subNotes.isError,
    refetch() {
      tasks.refetch()
      subNotes.refetch()
    },
  }
}
