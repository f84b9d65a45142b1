import { countByParent, isListTask, isLive, nearestFirst } from '../linkedTask'
import {
  type HandOverRow,
  hasPersonsValues,
  isRevivable,
  mergeableRows,
  wasDeletedWithoutLine,
} from './handOverRow'
import type { HandOverState, ListEntry } from './handOverState'

// A row is a task linked to the note. A key is the id of the character that identifies a list or line.

type ReservedRows = ReadonlyMap<HandOverRow, ListEntry>

type Choice = {
  list: ListEntry
  chosen: HandOverRow[]
  candidates: HandOverRow[]
  /** The task with the most lines from this list. Skips tasks that belong to another list. */
  bestParent: HandOverRow | undefined
}

/** Finds the task for each checklist. Lists without a clear match are decided last. */
export function chooseListTasks(state: HandOverState) {
  const reserved = reserveRows(state)
  const postponed: Choice[] = []
  for (const list of state.lists) {
    if (isLeftWithoutTask(state, list)) continue
    const choice = chooseRows(state, list, reserved)
    const { chosen } = choice
    for (const row of chosen) state.free.delete(row)
    if (chosen.every((row) => isMergeCandidate(row, list))) postponed.push(choice)
    else keepFirst(state, list, chosen)
  }
  for (const choice of postponed) takeLeftOverRows(state, choice, reserved)
}

/**
 * A list without a heading gets no task if its lines already existed without tasks, as after an import, or if all their
 * tasks have become tasks of their own.
 */
function isLeftWithoutTask(state: HandOverState, { heading, lines }: ListEntry): boolean {
  return (
    heading === null &&
    lines.every(
      (entry) =>
        entry.key !== null &&
        state.storedLineKeys.has(entry.key) &&
        !state.lineMatches.get(entry)?.row.parentId &&
        !state.leftToPerson.has(entry),
    )
  )
}

/**
 * If a list has just been given a heading with its task's name, reserves the task, so that no other list can take it.
 */
function reserveRows(state: HandOverState): ReservedRows {
  const knownKeys = new Set(state.input.stored.lists.map(({ char }) => char))
  for (const row of state.input.rows)
    if (isListTask(row) && isLive(row)) knownKeys.add(row.lineChar)
  const listsWithNewHeading = state.lists.filter(
    ({ heading, listKey }) => heading !== null && !knownKeys.has(listKey),
  )
  const reserved = new Map<HandOverRow, ListEntry>()
  for (const row of state.free) {
    if (!isListTask(row) || !isLive(row) || state.homeOf(row)) continue
    const list = listsWithNewHeading.find((candidate) => {
      if (candidate.name !== row.name) return false
      const parents = [...parentsOfLines(state, candidate).keys()]
      const others = parents.filter(
        (parent) => parent !== row && isMergeCandidate(parent, candidate),
      )
      const hadItsLines = parents.includes(row) || others.length > 0
      return hadItsLines && canMergeAll(row, others, candidate)
    })
    if (list) reserved.set(row, list)
  }
  return reserved
}

/** First pass: finds tasks for the list, for example those whose subtasks are lines in it. */
function chooseRows(state: HandOverState, list: ListEntry, reserved: ReservedRows): Choice {
  const free = [...state.free].filter(
    (row) => isListTask(row) && (reserved.get(row) ?? list) === list,
  )
  const lineCounts = parentsOfLines(state, list)
  const byMostLines = (a: HandOverRow, b: HandOverRow) =>
    (lineCounts.get(b) ?? 0) - (lineCounts.get(a) ?? 0)

  const candidates = candidatesOf(list, free).sort(byMostLines)
  const chosen = new Set(candidates.filter(isLive))
  for (const row of parentsOfMerged(state, list)) if (free.includes(row)) chosen.add(row)

  const parents = [...lineCounts.keys()].filter(
    (row) => free.includes(row) && (state.homeOf(row) ?? list) === list,
  )
  const [bestParent] = parents.filter((row) => isLive(row) || isRevivable(row)).sort(byMostLines)
  const others = parents.filter((row) => isLive(row) && !chosen.has(row))
  const isStray = (row: HandOverRow) => row.anchor !== null && state.isLineGone(row)
  for (const row of others) if (!isStray(row)) chosen.add(row)

  const hadHeading = (row: HandOverRow) => hadHeadingOf(list, row)
  const strays = others
    .filter(isStray)
    .sort((a, b) => Number(hadHeading(b)) - Number(hadHeading(a)) || byMostLines(a, b))
  const settled = settleStrays(state, list, { chosen: [...chosen], strays, lineCounts })

  settled.push(...free.filter((row) => reserved.get(row) === list && !settled.includes(row)))
  if (settled.length === 0 && bestParent && isLive(bestParent)) settled.push(bestParent)
  return { list, chosen: settled, candidates, bestParent }
}

function candidatesOf(list: ListEntry, free: readonly HandOverRow[]): HandOverRow[] {
  if (!list.heading) {
    const keys = new Set(list.lines.map(({ key }) => key))
    return free.filter(
      ({ anchor, lineChar }) => anchor === null && lineChar !== null && keys.has(lineChar),
    )
  }
  const byKey = free.filter(({ lineChar }) => lineChar !== null && lineChar === list.listKey)
  return byKey.length > 0 ? byKey : free.filter(({ id }) => id === list.expectedTaskId)
}

/** How many of the list's matched lines are under each task. */
function parentsOfLines(state: HandOverState, { lines }: ListEntry): Map<HandOverRow, number> {
  const matched = lines.flatMap((entry) => state.lineMatches.get(entry)?.row ?? [])
  const parents = new Map<HandOverRow, number>()
  for (const [id, count] of countByParent(matched)) {
    const parent = state.rowsById.get(id)
    if (parent) parents.set(parent, count)
  }
  return parents
}

/**
 * Finds probable duplicates of the list's task: tasks without a key whose subtasks were all merged
 * into other tasks, at least one into the task of a line in this list.
 */
function parentsOfMerged(state: HandOverState, { lines }: ListEntry): HandOverRow[] {
  const matched = new Set(lines.map((entry) => state.lineMatches.get(entry)?.row.id))
  return state.input.rows.filter((parent) => {
    if (!isListTask(parent) || !isLive(parent) || parent.lineChar !== null) return false
    const into = state.liveSubtasksOf(parent).map(({ id }) => {
      const removal = state.removals.get(id)
      return removal?.why === 'second_row' ? removal.into : null
    })
    return into.every((id) => id !== null) && into.some((id) => matched.has(id))
  })
}

/**
 * Strays are tasks whose heading was deleted, but whose lines are now in this list. A stray with
 * something the person set, such as a due date, replaces the `chosen` rows in two cases:
 * - Its heading was added again above this list, and no `chosen` row has the list's key.
 * - The `chosen` rows have no lines in this list, and nothing that the person set.
 */
function settleStrays(
  state: HandOverState,
  list: ListEntry,
  {
    chosen,
    strays,
    lineCounts,
  }: {
    chosen: HandOverRow[]
    strays: readonly HandOverRow[]
    lineCounts: ReadonlyMap<HandOverRow, number>
  },
): HandOverRow[] {
  const isPersonSet = (row: HandOverRow) => hasPersonsValues(row, list.name, state.input.stored)
  const hasOwnTask = chosen.some(({ lineChar }) => lineChar !== null && lineChar === list.listKey)
  const isUnused = chosen.every((row) => !lineCounts.has(row) && !isPersonSet(row))
  const winner = strays.find(
    (row) => isPersonSet(row) && (isUnused || (!hasOwnTask && hadHeadingOf(list, row))),
  )
  if (!winner) return chosen.length === 0 ? strays.slice(0, 1) : chosen

  for (const row of chosen) {
    state.free.delete(row)
    if (isPersonSet(row)) state.keepingLines.add(row)
    else {
      const { id } = row
      state.removals.set(id, { why: 'second_row', id, into: winner.id })
    }
  }
  return [winner]
}

function hadHeadingOf({ heading }: ListEntry, { anchor }: HandOverRow): boolean {
  return heading !== null && heading.words === anchor?.anchorText
}

/** Keeps one row as the list's task and merges the others into it where possible. */
function keepFirst(state: HandOverState, list: ListEntry, rows: readonly HandOverRow[]) {
  const sure = rows.filter((row) => !isMergeCandidate(row, list))
  const keptTask = sure[0] ?? rows[0]
  if (!keptTask) return
  if (sure.length <= 1) {
    const duplicates = rows.filter((row) => row !== keptTask && isMergeCandidate(row, list))
    state.fold(duplicates, keptTask, list.name)
  }
  for (const row of rows) {
    state.free.delete(row)
    if (row !== keptTask && !state.removals.has(row.id)) state.extra.add(row)
  }
  keepTask(state, list, keptTask)
}

function keepTask(state: HandOverState, list: ListEntry, row: HandOverRow) {
  state.free.delete(row)
  state.extra.delete(row)
  state.listTasks.set(list, { kind: 'kept', row, revive: row.gone })
  state.changeKey(row, list.listKey)
}

/** Whether the row may be an older duplicate. Newer rows have a key or the list's expected id. */
function isMergeCandidate(row: HandOverRow, list: ListEntry): boolean {
  return row.lineChar === null && row.id !== list.expectedTaskId
}

function canMergeAll(kept: HandOverRow, rows: readonly HandOverRow[], list: ListEntry): boolean {
  return mergeableRows(kept, rows, list.name).size === rows.length
}

/**
 * Last pass: uses the rows from the first pass, or a task that has lost its list. If there are none, may restore a
 * deleted task.
 */
function takeLeftOverRows(state: HandOverState, choice: Choice, reserved: ReservedRows) {
  const { list, chosen, candidates } = choice
  const { rows } = state.input
  const leftOver = [
    ...rows.filter((row) => isOrphan(state, list, row)),
    ...rows.filter((row) => isEmptied(state, list, row)),
  ].filter((row) => !chosen.includes(row) && (reserved.get(row) ?? list) === list)
  const first =
    chosen.length === 0
      ? leftOver[0]
      : rows.find((row) => leftOver.includes(row) && !isMergeCandidate(row, list))
  if (first && canMergeAll(first, chosen, list)) chosen.unshift(first)
  if (chosen.length > 0) {
    keepFirst(state, list, chosen)
    return
  }

  const returning = rowToBringBack(state, choice)
  if (returning) keepTask(state, list, returning)
  else if (candidates.some(wasDeletedWithoutLine) || wasHeadingTaskDeleted(state, list)) {
    state.listTasks.set(list, { kind: 'held' })
  }
}

/** A list without a heading is identified by its first line. If that is deleted, the list's task is an orphan. */
function isOrphan(state: HandOverState, list: ListEntry, row: HandOverRow): boolean {
  return (
    list.heading === null &&
    isListTask(row) &&
    isLive(row) &&
    (state.free.has(row) || state.extra.has(row)) &&
    state.homeOf(row) === undefined &&
    row.anchor === null &&
    row.lineChar !== null
  )
}

/** Whether the task has lost all its lines, at least one of them to this list. */
function isEmptied(state: HandOverState, list: ListEntry, row: HandOverRow): boolean {
  if (!isListTask(row) || !isLive(row) || !state.free.has(row)) return false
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

function rowToBringBack(state: HandOverState, choice: Choice): HandOverRow | undefined {
  const { list, candidates, bestParent } = choice
  const { free } = state
  const candidate = candidates.find((row) => isRevivable(row) && free.has(row))
  if (candidate) return candidate
  if (bestParent?.gone && free.has(bestParent)) return bestParent

  const withoutLine = [...free].filter((row) => isListTask(row) && state.isLineGone(row))
  const { heading } = list
  if (heading) {
    const ofHeading = withoutLine.filter(
      (row) =>
        (isRevivable(row) || (isLive(row) && hasNoLiveSubtasks(state, row))) &&
        hadHeadingOf(list, row),
    )
    return nearestFirst(ofHeading, heading)[0]
  }

  const hasTaskOrNewLine = list.lines.some(
    (entry) =>
      state.lineMatches.has(entry) ||
      (!state.leftToPerson.has(entry) &&
        (entry.key === null || !state.storedLineKeys.has(entry.key))),
  )
  if (candidates.some(wasDeletedWithoutLine) || !hasTaskOrNewLine) return undefined
  return withoutLine.find((row) => isRevivable(row) && row.anchor === null && row.state !== 'done')
}

function wasHeadingTaskDeleted(state: HandOverState, list: ListEntry): boolean {
  return state.input.rows.some(
    (row) =>
      isListTask(row) &&
      wasDeletedWithoutLine(row) &&
      hadHeadingOf(list, row) &&
      row.lineChar !== null &&
      !state.startsLine(row),
  )
}
