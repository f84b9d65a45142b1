import type { RestoreCandidate } from '@fendles/core/wire/restoreReview'
import { type SelectionSet, without } from '@fendles/design/selection/selectionSet'

/** A subtask can't be restored without its parent task, because its checkbox in the note would stop working. */
export function toggleChoice(
  leftOut: SelectionSet,
  { id, parentId }: RestoreCandidate,
  all: readonly RestoreCandidate[],
): SelectionSet {
  if (leftOut.has(id)) return without(leftOut, [id, parentId ?? ''])
  const subtasks = all.filter((candidate) => candidate.parentId === id)
  return new Set([...leftOut, id, ...subtasks.map((subtask) => subtask.id)])
}
