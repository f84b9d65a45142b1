import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { noteFilingsRead } from '@fendles/client/reads/fendles/filings'
import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useSyncExternalStore } from 'react'

/** The fendle by which the task lists are filtered. It is kept until the app is closed. */
const fendleId = createObservableValue<string | null>(null)

export const setTasksFendle = fendleId.set

/** Null if there is no filter, or if the person can no longer see the fendle. */
export function useTasksFendle(): AnyFendle | null {
  const id = useSyncExternalStore(fendleId.subscribe, fendleId.get)
  const { data: tree } = useEveryFendle()
  return (id !== null && tree.byId.get(id)) || null
}

/** The chosen fendle and all fendles below it. Null if there is no filter. */
export function useTasksFendleIds(): readonly FendleId[] | null {
  const fendle = useTasksFendle()
  const { data: tree } = useEveryFendle()
  return fendle && [...subtreeIds(tree, fendle.id)]
}

/** Tells whether a task's note is on the chosen fendle or below it. Always true without a filter. */
export function useIsOnTasksFendle(): ReadResult<(task: TaskRow) => boolean> {
  const fendleIds = useTasksFendleIds()
  const read = useRead(fendleIds && noteFilingsRead(fendleIds), noteIds)
  if (fendleIds === null) return { ...read, data: () => true, isFetched: true, isError: false }
  return { ...read, data: ({ noteId }) => read.data.has(noteId) }
}

function noteIds(rows: { noteId: NoteId }[]): ReadonlySet<string> {
  return new Set(rows.map(({ noteId }) => noteId))
}
