import type { ThingId } from '../../ids/recordId'
import { addToGroup } from '../../values/addToGroup'
import type { TaskState } from '../tickPlan'
import { anchoredLines } from './anchoredLines'
import { type BoxLine, boxLinesOf } from './boxLine'
import type { Checklist } from './checklists'
import {
  chooseTaskToRestore,
  countByParent,
  hasAddedValues,
  isListTask,
  isLive,
  type LinkedTask,
} from './linkedTask'
import type { LineWords } from './textLines'

export type ChecklistRow = LinkedTask & {
  sortKey: string | null
  /** Only live subtasks. */
  subtasks: readonly { id: ThingId; state: TaskState | null }[]
}

/**
 * The task that belongs to a line or to a whole checklist.
 * - "live": the task exists.
 * - "adopt": the task exists, but wasn't part of a checklist until now.
 * - "revive": the app had deleted the task, and restores it because its line or list is back.
 * - "held": the person deleted the task but kept the line, so no new task is created.
 */
export type RowMatch = { row: ChecklistRow; how: 'live' | 'adopt' | 'revive' | 'held' }

type ChecklistMatches = {
  tasks: Map<Checklist, RowMatch>
  lines: Map<BoxLine, RowMatch>
  unmatched: Set<ChecklistRow>
}

type LineOrHeading = LineWords & { lineStart: number }

/** Finds the task for each checklist and line. Every row is used at most once. */
export function matchChecklists(texts: MatchInput): ChecklistMatches {
  const matching = startMatching(texts)
  matchLiveLines(matching)
  matchLiveTasks(matching)
  matchRewordedLines(matching)
  bringBackDeletedByApp(matching)
  holdDeletedByPerson(matching, texts.previousContent)
  const { tasks, lines, unmatched } = matching
  return { tasks, lines, unmatched }
}

type MatchInput = {
  checklists: readonly Checklist[]
  content: string
  previousContent: string
  /** Oldest first. */
  rows: readonly ChecklistRow[]
}

type Matching = ReturnType<typeof startMatching>

function startMatching({ checklists, content, previousContent, rows }: MatchInput) {
  const tasks: ChecklistMatches['tasks'] = new Map()
  const lines: ChecklistMatches['lines'] = new Map()
  // If several tasks fit a line equally well, it gets one to which the person added something, such as a due date.
  const isBare = (row: ChecklistRow) => isLiveLine(row) && !hasAddedValues(row, row.name)
  const unmatched = new Set([...rows.filter((row) => !isBare(row)), ...rows.filter(isBare)])
  const linesNow = anchoredLines(previousContent, content)
  const starts = new Map(rows.map((row) => [row, row.anchor ? linesNow(row.anchor) : []]))
  const isOnLine = (row: ChecklistRow, { lineStart }: LineOrHeading) =>
    starts.get(row)?.includes(lineStart) ?? false
  const hasSameWords = ({ anchor }: ChecklistRow, { words }: LineOrHeading) =>
    anchor?.anchorText === words

  return {
    checklists,
    tasks,
    lines,
    unmatched,
    hasLine: (row: ChecklistRow) => (starts.get(row) ?? []).length > 0,
    free: (test: (row: ChecklistRow) => boolean) => [...unmatched].filter(test),
    isOnLineWithSameWords: (row: ChecklistRow, target: LineOrHeading) =>
      isOnLine(row, target) && hasSameWords(row, target),
    findOnLine(target: LineOrHeading, candidates: readonly ChecklistRow[]) {
      const onLine = candidates.filter((row) => isOnLine(row, target))
      return onLine.find((row) => hasSameWords(row, target)) ?? onLine[0]
    },
    isOnLineOrHasSameWords: (row: ChecklistRow, target: LineOrHeading) =>
      isOnLine(row, target) || hasSameWords(row, target),

    matchLine(line: BoxLine, row: ChecklistRow | undefined, how: RowMatch['how']) {
      if (row && !lines.has(line) && unmatched.delete(row)) lines.set(line, { row, how })
    },
    matchTask(list: Checklist, row: ChecklistRow | undefined, how: RowMatch['how']) {
      if (row && !tasks.has(list) && unmatched.delete(row)) tasks.set(list, { row, how })
    },
  }
}

function matchLiveLines(matching: Matching) {
  const { checklists, free, findOnLine, isOnLineWithSameWords, matchLine } = matching
  const allLines = checklists.flatMap((list) => list.lines)
  for (const line of allLines) matchLine(line, findOnLine(line, free(isLiveLine)), 'live')
  for (const line of allLines) {
    const loneTask = free(isLoneTask).find((row) => isOnLineWithSameWords(row, line))
    matchLine(line, loneTask, 'adopt')
  }
}

/**
 * A list keeps the task that is linked to its heading. If there is none, it gets the parent of its lines' tasks, or
 * else a task with the list's name.
 */
function matchLiveTasks({ checklists, lines, free, hasLine, findOnLine, matchTask }: Matching) {
  for (const list of checklists) {
    if (list.heading) matchTask(list, findOnLine(list.heading, free(isLiveTask)), 'live')
  }
  for (const list of checklists) {
    matchTask(list, commonParent(list, lines, free(isLiveTask)), 'live')
  }
  for (const list of checklists) {
    const isNamesake = (row: ChecklistRow) =>
      isLiveTask(row) && row.subtasks.length > 0 && row.name === list.name && !hasLine(row)
    matchTask(list, free(isNamesake)[0], 'live')
  }
}

function matchRewordedLines({ checklists, tasks, lines, free, hasLine, matchLine }: Matching) {
  for (const list of checklists) {
    const taskId = tasks.get(list)?.row.id
    const leftOver = free((row) => isLiveLine(row) && row.parentId === taskId && !hasLine(row))
    for (const [line, row] of rewordedLines(list, lines, leftOver)) matchLine(line, row, 'live')
  }
}

function bringBackDeletedByApp(matching: Matching) {
  const { checklists, lines, free, isOnLineOrHasSameWords, matchLine, matchTask } = matching
  for (const list of checklists) {
    const { heading } = list
    if (heading) {
      const task = free(
        (row) => isRevivable(row) && isListTask(row) && isOnLineOrHasSameWords(row, heading),
      )
      matchTask(list, task[0], 'revive')
    }
    for (const line of list.lines) {
      const isItsTask = (row: ChecklistRow) =>
        isRevivable(row) && !isListTask(row) && isOnLineOrHasSameWords(row, line)
      matchLine(line, lines.has(line) ? undefined : chooseTaskToRestore(free(isItsTask)), 'revive')
    }
    matchTask(list, commonParent(list, lines, free(isRevivable)), 'revive')
  }
}

/**
 * If the person deleted a line's task, the line stays without one. It gets a new task only if its
 * words weren't in the previous text, for example because the person has reworded the line.
 */
function holdDeletedByPerson(matching: Matching, previousContent: string) {
  const { checklists, lines, free, isOnLineOrHasSameWords, matchLine, matchTask } = matching
  const wordsBefore = new Set(boxLinesOf(previousContent).map(({ words }) => words))
  for (const list of checklists) {
    for (const line of list.lines) {
      if (lines.has(line) || !wordsBefore.has(line.words)) continue
      matchLine(
        line,
        free((row) => isDeletedByPerson(row) && isOnLineOrHasSameWords(row, line))[0],
        'held',
      )
    }
    const isHeldWhole = list.lines.every((line) => lines.get(line)?.how === 'held')
    if (isHeldWhole) matchTask(list, commonParent(list, lines, free(isDeletedByPerson)), 'held')
  }
}

const isLiveLine = (row: ChecklistRow) => isLive(row) && !isListTask(row)
const isLiveTask = (row: ChecklistRow) => isLive(row) && isListTask(row)
const isLoneTask = (row: ChecklistRow) => isLiveTask(row) && row.subtasks.length === 0
const isRevivable = (row: ChecklistRow) => row.gone && row.revivable
const isDeletedByPerson = (row: ChecklistRow) => row.gone && !row.revivable

/** The candidate that is the parent of the most tasks in the list. */
function commonParent(
  list: Checklist,
  lines: ChecklistMatches['lines'],
  candidates: readonly ChecklistRow[],
): ChecklistRow | undefined {
  const counts = countByParent(list.lines.flatMap((line) => lines.get(line)?.row ?? []))
  const linesUnder = ({ id }: ChecklistRow) => counts.get(id) ?? 0
  return candidates
    .filter((row) => isListTask(row) && linesUnder(row) > 0)
    .sort((a, b) => linesUnder(b) - linesUnder(a))[0]
}

/**
 * Matches completely reworded lines with tasks by their position. For example, if one line and one
 * task after "Milk" are still unmatched, they belong together.
 */
function rewordedLines(
  list: Checklist,
  lines: ChecklistMatches['lines'],
  leftOver: readonly ChecklistRow[],
): [BoxLine, ChecklistRow][] {
  if (leftOver.length === 0) return []
  const startOf = (row: ChecklistRow) => row.anchor?.anchorStart ?? Number.POSITIVE_INFINITY
  const matched = list.lines.flatMap((line) => lines.get(line)?.row ?? [])
  const isMatched = new Set(matched)
  const rowsInOrder = [...matched, ...leftOver].sort((a, b) => startOf(a) - startOf(b))

  const rowsAfter = groupByNeighbour(rowsInOrder, (row) => (isMatched.has(row) ? row : null))
  const linesAfter = groupByNeighbour(list.lines, (line) => lines.get(line)?.row ?? null)
  return [...linesAfter].flatMap(([neighbour, group]) => {
    const rows = rowsAfter.get(neighbour) ?? []
    if (rows.length !== group.length) return []
    return group.flatMap((line, index): [BoxLine, ChecklistRow][] => {
      const row = rows[index]
      return row ? [[line, row]] : []
    })
  })
}

/** Groups unmatched entries by the match before them. */
function groupByNeighbour<Entry>(
  entries: readonly Entry[],
  matchOf: (entry: Entry) => ChecklistRow | null,
): Map<ChecklistRow | null, Entry[]> {
  const groups = new Map<ChecklistRow | null, Entry[]>()
  let neighbour: ChecklistRow | null = null
  for (const entry of entries) {
    const match = matchOf(entry)
    if (match) neighbour = match
    else addToGroup(groups, neighbour, entry)
  }
  return groups
}
