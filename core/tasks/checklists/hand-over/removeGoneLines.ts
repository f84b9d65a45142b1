import { personSet } from './handedValues'
import { type HandOverRow, isListLevel, isLive } from './handOverRow'
import type { HandOverState } from './handOverState'

/**
 * Removes the tasks of deleted lines, and the list tasks that have no lines left. A list task
 * on which the person set something stays with its lines, though they are in another list
 * now: when its heading is being typed anew, the next version needs it again.
 */
export function removeGoneLines(state: HandOverState) {
  const { leaving = new Set(), settled = new Set() } = state.input
  const mayGo = (row: HandOverRow) =>
    isLive(row) && !row.folded && !leaving.has(row.id) && !settled.has(row.id)
  const lost = new Set(
    state
      .unclaimed((row) => !isListLevel(row) && mayGo(row))
      .filter((row) => state.isLineGone(row) || state.displaced.has(row)),
  )
  for (const { id } of lost) state.remove({ why: 'line_gone', id, isTask: false })

  const newParents = newParentsOf(state)
  const isMoved = (row: HandOverRow) =>
    newParents.has(row) && newParents.get(row)?.id !== row.parentId
  const isAway = (row: HandOverRow) =>
    lost.has(row) || leaving.has(row.id) || state.removalOf(row)?.why === 'second_row'

  for (const row of state.input.rows) {
    const isTaken = state.claimed.has(row) && !state.extra.has(row)
    if (!isListLevel(row) || !mayGo(row) || isTaken || state.removalOf(row)) continue

    const subtasks = state.liveSubtasksOf(row)
    const hasOthers = row.liveChildren > subtasks.length
    if (hasOthers || !subtasks.every((subtask) => isAway(subtask) || isMoved(subtask))) continue

    if (subtasks.length === 0 && !state.isLineGone(row)) continue
    const isWanted = subtasks.some(isMoved) && personSet(row, row.name, state.input.stored)
    if (!isWanted) state.remove({ why: 'line_gone', id: row.id, isTask: true })
    else if (!state.hasHeading(row)) state.standing.add(row)
  }
}

/** The task that each row's line goes under; null where the list's task is still to be made. */
function newParentsOf(state: HandOverState): Map<HandOverRow, HandOverRow | null> {
  const newParents = new Map<HandOverRow, HandOverRow | null>()
  for (const list of state.lists) {
    const decision = state.listTasks.get(list)
    if (decision?.kind === 'held') continue
    for (const entry of list.lines) {
      const row = state.lineMatches.get(entry)?.row
      if (row) newParents.set(row, decision?.row ?? null)
    }
  }
  return newParents
}
