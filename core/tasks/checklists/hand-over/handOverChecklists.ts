import type { KeyedLine } from '../keyedChecklist'
import { chooseTaskToRestore, isListTask, isLive, nearestFirst } from '../linkedTask'
import { chooseListTasks } from './chooseListTasks'
import {
  type HandOverRow,
  hasPersonsValues,
  isRevivable,
  wasDeletedWithoutLine,
} from './handOverRow'
import {
  type HandOverInput,
  type HandOverState,
  type KeyChange,
  type LineMatch,
  type ListDecision,
  type ListEntry,
  type Removal,
  startHandOver,
} from './handOverState'

export type HandOver = {
  lists: {
    list: ListEntry
    /** Null if the list has no task yet. */
    task: ListDecision | null
    lines: HandedLine[]
  }[]
  removals: Removal[]
  keyChanges: KeyChange[]
}

export type HandedLine = {
  entry: KeyedLine
  /** Null for a new line, or for an older line without a task, such as an imported one. */
  match: LineMatch | null
  /** The person deleted the line's task, so the line gets no new one. */
  leftToPerson: boolean
  /** The line's task doesn't move to the list's task. It stays under its current parent, or a task of its own. */
  staysUnderItsTask: boolean
}

/** After the text of a note has changed, decides which tasks its checklists and their lines keep. */
export function handOverChecklists(input: HandOverInput): HandOver {
  const state = startHandOver(input)
  matchLinesByKey(state)
  matchLinesByWords(state)
  mergeDuplicates(state)
  chooseListTasks(state)
  removeGoneLines(state)
  const keepingLines = new Set<unknown>([...state.keepingLines].map(({ id }) => id))
  const staysUnder = (id: unknown) => id === null || keepingLines.has(id)
  return {
    lists: state.lists.map((list) => ({
      list,
      task: state.listTasks.get(list) ?? null,
      lines: list.lines.map((entry) => ({
        entry,
        match: state.lineMatches.get(entry) ?? null,
        leftToPerson: state.leftToPerson.has(entry),
        staysUnderItsTask: staysUnder(state.lineMatches.get(entry)?.row.parentId),
      })),
    })),
    removals: [...state.removals.values()],
    keyChanges: state.keyChanges,
  }
}

/**
 * Gives each line the row (task) with its key. If the line now has the words of another row, it
 * gets that row instead.
 */
function matchLinesByKey(state: HandOverState) {
  for (const entry of state.lines) {
    if (entry.key === null) continue
    const rows = state.freeOfKey(entry.key)
    const rowsOfBox = rows.filter((row) => !state.isLineGone(row))
    const joined = joinedRow(state, entry, rowsOfBox)
    if (joined) {
      for (const row of rowsOfBox) state.displaced.add(row)
      settleLine(state, entry, [joined], 'words')
      continue
    }
    const sureFirst = nearestFirst(rows, entry.line).sort(
      (a, b) => Number(!a.lineChar) - Number(!b.lineChar),
    )
    settleLine(state, entry, sureFirst, 'key')
  }
}

/**
 * Finds the row whose words are now behind the checkbox of another row. For example, "Milk" was
 * joined to the empty checkbox above it, or "Milk" and "Eggs" changed places, but their checkboxes
 * didn't.
 */
function joinedRow(
  state: HandOverState,
  { line }: KeyedLine,
  rowsOfBox: readonly HandOverRow[],
): HandOverRow | undefined {
  const hasOwnWords = rowsOfBox.some(({ anchor }) => anchor?.anchorText === line.words)
  if (rowsOfBox.length === 0 || hasOwnWords) return undefined
  return nearestFirst(state.freeOfWords(line.words), line).find(
    (row) => isLive(row) && (state.isLineGone(row) || state.hasOtherWords(row)),
  )
}

function matchLinesByWords(state: HandOverState) {
  const { onlyLines } = state.input
  for (const entry of state.lines) {
    if (state.lineMatches.has(entry) || state.leftToPerson.has(entry)) continue
    const ofWords = state.freeOfWords(entry.line.words)
    const mayTakeAny = !onlyLines || (entry.key !== null && onlyLines.has(entry.key))
    // Every line may take a row from `displaced`, so that "Milk" and "Eggs" keep their tasks when
    // they change places.
    const rows = mayTakeAny
      ? [...ofWords, ...rowsOfReturned(state, entry)]
      : ofWords.filter((row) => state.displaced.has(row))
    settleLine(state, entry, nearestFirst(rows, entry.line), 'words')
  }
}

/**
 * Finds the rows of a restored line by its old words. For example, one device deleted "Milk" while
 * another added "and eggs". `applyUpdateKeepingLines` then inserts "- [ ] Milk" again as one piece.
 */
function rowsOfReturned(state: HandOverState, { line }: KeyedLine): HandOverRow[] {
  const { content, chars } = state.input
  const end = chars.endOfPiece(line.boxAt)
  if (end <= line.wordsStart || end >= line.wordsEnd) return []
  return state.freeOfWords(content.slice(line.wordsStart, end)).filter(state.isLineGone)
}

/** Uses the first live row, otherwise restores a deleted one, unless the person deleted it on purpose. */
function settleLine(
  state: HandOverState,
  entry: KeyedLine,
  rows: readonly HandOverRow[],
  how: 'key' | 'words',
) {
  const live = rows.find(isLive)
  const row = live ?? chooseTaskToRestore(rows.filter(isRevivable))
  const taken = row ?? rows.find(wasDeletedWithoutLine)
  if (!taken) return
  state.free.delete(taken)
  if (row) state.lineMatches.set(entry, { row, how: live ? how : 'revive' })
  else state.leftToPerson.add(entry)
  state.changeKey(taken, entry.key)
}

/**
 * If two devices created a task for the same line, merges the second task into the first. If their
 * values contradict each other, such as two due dates, the line keeps both tasks.
 */
function mergeDuplicates(state: HandOverState) {
  for (const [{ line, key }, { row }] of state.lineMatches) {
    const keys = new Set([key, state.isLineGone(row) ? state.currentKey(row) : null])
    const ofKeys = [...keys].flatMap((each) => (each === null ? [] : state.freeOfKey(each)))
    const ofWords = state.freeOfWords(line.words).filter(({ lineChar }) => lineChar === null)
    const duplicates = [...new Set([...ofKeys, ...ofWords])].filter(
      (duplicate) => isLive(duplicate) && !state.displaced.has(duplicate),
    )
    state.fold(duplicates, row, line.words)
    for (const duplicate of duplicates) {
      state.free.delete(duplicate)
      if (!state.removals.has(duplicate.id)) state.changeKey(duplicate, key)
    }
  }
}

/**
 * Removes the tasks of deleted lines, and list tasks without any lines left. But if the lines moved
 * to another list, a list task with a due date or similar stays: the person may be retyping its
 * heading.
 */
function removeGoneLines(state: HandOverState) {
  const { rows, stored } = state.input
  const { free, extra, removals } = state

  const lost = [...free].filter(
    (row) => !isListTask(row) && isLive(row) && (state.isLineGone(row) || state.displaced.has(row)),
  )
  for (const { id } of lost) removals.set(id, { why: 'line_gone', id })

  const movesToOther = rowsThatMove(state)
  const isAway = (row: HandOverRow) => removals.has(row.id) || movesToOther.has(row)

  for (const row of rows) {
    const isKept = !free.has(row) && !extra.has(row)
    if (!isListTask(row) || !isLive(row) || isKept || removals.has(row.id)) continue

    const subtasks = state.liveSubtasksOf(row)
    const hasOthers = row.liveChildren > subtasks.length
    if (hasOthers || !subtasks.every(isAway)) continue
    if (subtasks.length === 0 && !state.isLineGone(row)) continue

    const isWanted =
      subtasks.some((subtask) => movesToOther.has(subtask)) &&
      hasPersonsValues(row, row.name, stored)
    if (!isWanted) removals.set(row.id, { why: 'line_gone', id: row.id })
    else if (!state.hasHeading(row)) state.keepingLines.add(row)
  }
}

/** Rows whose line is now in the list of another task, which may not exist yet. */
function rowsThatMove({ lists, listTasks, lineMatches }: HandOverState): Set<HandOverRow> {
  const moving = new Set<HandOverRow>()
  for (const list of lists) {
    const decision = listTasks.get(list)
    if (decision?.kind === 'held') continue
    for (const entry of list.lines) {
      const row = lineMatches.get(entry)?.row
      if (row && row.parentId !== decision?.row.id) moving.add(row)
    }
  }
  return moving
}
