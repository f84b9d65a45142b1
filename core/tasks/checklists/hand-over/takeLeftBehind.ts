import {
  type HandOverRow,
  isHeld,
  isListLevel,
  isLive,
  isRevivable,
  type ListEntry,
} from './handOverRow'
import type { HandOverState } from './handOverState'
import { allFoldInto, isFoldCandidate, keepFirst, keepTask } from './keepFirst'

/** Rows kept for one list alone. */
export type TaskPromises = ReadonlyMap<HandOverRow, ListEntry>

/** What the first look at a list found. */
export type Choice = {
  list: ListEntry
  chosen: HandOverRow[]
  candidates: HandOverRow[]
  /** The row under which most of the list's matched lines are. */
  bestParent: HandOverRow | undefined
}

/** The late choice: rows that lost their own list, then rows that were deleted with one. */
export function takeLeftBehind(state: HandOverState, choice: Choice, promises: TaskPromises) {
  const { list, chosen, candidates } = choice
  const { rows } = state.input
  const leftBehind = [
    ...rows.filter((row) => isOrphan(state, list, row)),
    ...rows.filter((row) => isEmptied(state, list, row)),
  ].filter((row) => !chosen.includes(row) && (promises.get(row) ?? list) === list)
  const first =
    chosen.length === 0
      ? leftBehind[0]
      : rows.find((row) => leftBehind.includes(row) && !isFoldCandidate(row, list))
  if (first && allFoldInto(first, chosen, list.name)) chosen.unshift(first)
  if (chosen.length > 0) {
    keepFirst(state, list, chosen)
    return
  }

  const returning = rowToBringBack(state, choice)
  if (returning) keepTask(state, list, returning)
  else if (candidates.some(isHeld) || isHeadingHeld(state, list)) {
    state.listTasks.set(list, { kind: 'held' })
  }
}

function rowToBringBack(state: HandOverState, choice: Choice): HandOverRow | undefined {
  const { list, candidates, bestParent } = choice
  const isFree = (row: HandOverRow) => !state.claimed.has(row)
  const candidate = candidates.find((row) => isRevivable(row) && isFree(row))
  if (candidate) return candidate
  if (bestParent?.gone && isFree(bestParent)) return bestParent

  const { heading } = list
  if (heading) {
    const distance = ({ anchor }: HandOverRow) =>
      Math.abs((anchor?.anchorStart ?? 0) - heading.wordsStart)
    return state
      .unclaimed(
        (row) =>
          isListLevel(row) &&
          !row.folded &&
          (isRevivable(row) || (isLive(row) && hasNoLiveSubtasks(state, row))) &&
          row.anchor?.anchorText === heading.words &&
          state.isLineGone(row),
      )
      .sort((a, b) => distance(a) - distance(b))[0]
  }

  const hasTaskOrNewLine = list.lines.some(
    (entry) =>
      state.lineMatches.has(entry) ||
      (!state.leftToPerson.has(entry) &&
        (entry.key === null || !state.storedLineKeys.has(entry.key))),
  )
  if (candidates.some(isHeld) || !hasTaskOrNewLine) return undefined
  return state.unclaimed(
    (row) =>
      isListLevel(row) &&
      isRevivable(row) &&
      row.anchor === null &&
      row.state !== 'done' &&
      !row.removedWithTask &&
      state.isLineGone(row),
  )[0]
}

function isHeadingHeld(state: HandOverState, { heading }: ListEntry): boolean {
  return state.input.rows.some(
    (row) =>
      heading !== null &&
      isListLevel(row) &&
      isHeld(row) &&
      row.anchor?.anchorText === heading.words &&
      row.lineChar !== null &&
      state.lineStartOf(row.lineChar) === undefined,
  )
}

/** The task of a list without a heading whose first line, by which it was known, is gone. */
function isOrphan(state: HandOverState, list: ListEntry, row: HandOverRow): boolean {
  return (
    list.heading === null &&
    isListLevel(row) &&
    isLive(row) &&
    !row.folded &&
    (!state.claimed.has(row) || state.extra.has(row)) &&
    state.homeOf(row) === undefined &&
    row.anchor === null &&
    row.lineChar !== null
  )
}

/** A task whose lines are now in this list, though under other tasks or under none. */
function isEmptied(state: HandOverState, list: ListEntry, row: HandOverRow): boolean {
  if (!isListLevel(row) || !isLive(row) || row.folded || state.claimed.has(row)) return false
  if (!state.isLineGone(row) || !hasNoLiveSubtasks(state, row)) return false
  const keys = new Set(list.lines.map(({ key }) => key))
  return state.input.rows.some((child) => {
    const key = child.parentId === row.id ? state.currentKey(child) : null
    return key !== null && keys.has(key)
  })
}

function hasNoLiveSubtasks(state: HandOverState, row: HandOverRow): boolean {
  return row.liveChildren === 0 && state.liveSubtasksOf(row).length === 0
}
