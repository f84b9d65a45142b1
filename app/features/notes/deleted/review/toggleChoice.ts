import type { RestoreCandidate } from '@fendles/core/wire/restoreReview'
import { type SelectionSet, without } from '@fendles/design/selection/selectionSet'

/** Leaving out a task also leaves out its subtasks. Choosing a subtask also chooses its task. */
export function toggleChoice(
  leftOut: SelectionSet,
  { id, parentId }: RestoreCandidate,
  all: readonly RestoreCandidate[],
): SelectionSet {
  if (leftOut.has(id)) return without(leftOut, [id, parentId ?? ''])
  const subtasks = all.filter((candidate) => candidate.parentId === id)
  return new Set([...leftOut, id, ...subtasks.map((subtask) => subtask.id)])
}
