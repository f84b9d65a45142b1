/*
 * Decides which tasks go because their text is gone, working on the state that the matching passes
 * and the choice of list tasks have filled. Lost lines are settled first, since whether a list
 * task goes depends on what became of its subtasks. Removals are only recorded in the state. List
 * tasks that lost their heading but still have subtasks are reported separately, and that report
 * needs the removals to be complete.
 */
import { personSet } from './handedValues'
import { type HandOverRow, isListLevel, isLive } from './handOverRow'
import type { HandOverState } from './handOverState'

/** Removes the tasks of deleted lines, and the list tasks that lost all their lines with them. */
export function removeGoneLines(state: HandOverState) {
  const { leaving = new Set(), settled = new Set() } = state.input
  const mayGo = (row: HandOverRow) => !leaving.has(row.id) && !settled.has(row.id)
  const remove = (row: HandOverRow, isTask: boolean) =>
    state.removals.push({ why: 'line_gone', id: row.id, isTask })

  // A row whose character the document doesn't know is not lost, because `isLineGone` takes only
  // known characters as deleted.
  const lost = new Set(
    state
      .unclaimed((row) => !isListLevel(row) && isLive(row) && !row.folded && mayGo(row))
      .filter(state.isLineGone),
  )
  for (const row of lost) remove(row, false)

  const newParents = newParentsOf(state)
  // A subtask matched in a list without a kept task has no new parent here and counts as staying.
  const leaves = (row: HandOverRow, parent: HandOverRow) => {
    const newParent = newParents.get(row)
    return lost.has(row) || leaving.has(row.id) || (newParent !== undefined && newParent !== parent)
  }
  // A folded subtask has left this list only if the row it went into belongs to another one.
  const wentIntoOtherList = (row: HandOverRow, parent: HandOverRow) => {
    const removal = state.removalOf(row)
    if (removal?.why !== 'second_row') return false
    return state.rowsById.get(removal.into)?.parentId !== parent.id
  }

  const lostItsLines = (row: HandOverRow) => {
    const subtasks = state.liveSubtasksOf(row)
    // Some live subtasks are not in view, for example 3 counted but 2 found, so the list can't be
    // called empty.
    if (row.liveChildren > subtasks.length) return false
    const isExtra = state.extra.has(row)
    const hadLines = subtasks.length > 0
    // Losing every line is enough here, even if the heading still stands.
    if (!isExtra && hadLines && subtasks.every((subtask) => lost.has(subtask))) return true

    // With no subtasks this is true, so the row's own line decides.
    const isEmptied = subtasks.every(
      (subtask) => leaves(subtask, row) || wentIntoOtherList(subtask, row),
    )
    if (!isEmptied || !state.isLineGone(row)) return false
    // An extra row must meet more conditions: it had subtasks, is open and has no anchor.
    return !isExtra || (hadLines && row.state === 'open' && row.anchor === null && !isWanted(row))
  }
  const isWanted = (row: HandOverRow) =>
    state.headingLineStands(row) && personSet(row, row.name, state.input.stored)

  const listRows = state.input.rows.filter(
    (row) => isListLevel(row) && isLive(row) && !row.folded && row.lineChar !== null && mayGo(row),
  )
  for (const row of listRows) {
    const isTaken = state.claimed.has(row) && !state.extra.has(row)
    // Skipping rows that already have a removal avoids a second one for the same id.
    if (isTaken || state.setAside.has(row) || state.removalOf(row)) continue
    if (lostItsLines(row)) remove(row, true)
  }
}

/** Live list tasks whose heading is gone while tasks are still under them. */
export function rowsLeftStanding(state: HandOverState): HandOverRow[] {
  // Unmatched lines add undefined to the set, which equals no subtask.
  const linesWithoutTask = new Set(
    state.lists
      .filter((list) => !state.listTasks.has(list))
      .flatMap((list) => list.lines.map((entry) => state.lineMatches.get(entry)?.row)),
  )
  return state
    .unclaimed((row) => isListLevel(row) && isLive(row) && row.anchor !== null)
    .filter((row) => state.isLineGone(row) && !state.removalOf(row))
    .filter((row) => {
      const subtasks = state.liveSubtasksOf(row)
      return subtasks.length > 0 && !subtasks.some((subtask) => linesWithoutTask.has(subtask))
    })
}

function newParentsOf(state: HandOverState): Map<HandOverRow, HandOverRow> {
  const newParents = new Map<HandOverRow, HandOverRow>()
  for (const [list, decision] of state.listTasks) {
    if (decision.kind !== 'kept') continue
    for (const entry of list.lines) {
      const row = state.lineMatches.get(entry)?.row
      if (row) newParents.set(row, decision.row)
    }
  }
  return newParents
}
