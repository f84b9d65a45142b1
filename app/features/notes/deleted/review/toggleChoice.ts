import type { RestoreCandidate } from '@fendles/core/wire/restoreReview'
import { type SelectionSet, without } from '@fendles/design/selection/selectionSet'

/**
 * Leaves a task or thing out, or includes it again. Subtasks are only restored together with the task they belong to.
 * Otherwise, ticking their checkboxes in the note would no longer tick the tasks.
 */
export function toggleChoice(
  leftOut: SelectionSet,
  { id, parentId }: RestoreCandidate,
  all: readonly RestoreCandidate[],
): SelectionSet {
  if (leftOut.has(id)) return without(leftOut, [id, parentId ?? ''])
  const subtasks = all.filter((candidate) => candidate.parentId === id)
  return new Set([...leftOut, id, ...subtasks.map((subtask) => subtask.id)])
}
