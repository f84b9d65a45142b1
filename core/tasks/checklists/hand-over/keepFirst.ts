import { handOverFrom, holdOf } from './handedValues'
import type { HandOverRow, ListEntry } from './handOverRow'
import type { HandOverState } from './handOverState'

/** Keeps one of the rows as the list's task; rows that add to it fold into it. */
export function keepFirst(state: HandOverState, list: ListEntry, rows: readonly HandOverRow[]) {
  for (const row of rows) state.claimed.add(row)
  const sure = rows.filter((row) => !isFoldCandidate(row, list))
  const kept = sure[0] ?? rows[0]
  if (!kept) return
  if (sure.length <= 1) {
    const seconds = rows.filter((row) => row !== kept && isFoldCandidate(row, list))
    state.foldInto(kept, seconds, list.name)
  }
  for (const row of rows) {
    if (row === kept) state.extra.delete(row)
    else if (!state.removalOf(row)) state.extra.add(row)
  }
  keepTask(state, list, kept)
}

export function keepTask(state: HandOverState, list: ListEntry, row: HandOverRow) {
  state.claimed.add(row)
  state.listTasks.set(list, { kind: 'kept', row, revive: row.gone })
  state.changeKey(row, list.listKey)
}

/** A row made before lines had keys may stand for the same list as a newer one. */
export function isFoldCandidate(row: HandOverRow, list: ListEntry): boolean {
  return row.lineChar === null && row.id !== list.expectedTaskId
}

export function allFoldInto(
  kept: HandOverRow,
  rows: readonly HandOverRow[],
  listName: string,
): boolean {
  const hold = holdOf(kept, listName)
  return rows.every((row) => {
    const handedOver = handOverFrom(hold, row, listName)
    if (handedOver) Object.assign(hold, handedOver)
    return handedOver !== null
  })
}
