import { listUnder } from '../../values/listUnder'
import { type BlockAnchor, resolveBlockAnchor } from '../blockAnchor'
import type { TaskState } from '../tickPlan'
import { anchorShift } from './anchorShift'
import { type BoxLine, readBoxLine } from './boxLine'
import type { Checklist } from './checklists'
import { linesOf, type PlacedWords } from './textLines'

/** A task linked to the note, in order of creation. */
export type ChecklistRow = {
  id: string
  /** Null for the task of a whole checklist. */
  parentId: string | null
  name: string
  state: TaskState | null
  sortKey: string | null
  anchor: BlockAnchor | null
  gone: boolean
  /** Deleted by the app, not by the person, so that it may come back with its line. */
  revivable: boolean
  lineChar: string | null
  /** Live ones only. */
  subtasks: readonly { id: string; state: TaskState | null }[]
}

/**
 * "adopt": the line takes over a task that stood on its own. "held": the person deleted
 * the task and left the line, which gets no other one.
 */
export type RowMatch = { row: ChecklistRow; how: 'live' | 'adopt' | 'revive' | 'held' }

export type ChecklistMatches = {
  tasks: Map<Checklist, RowMatch>
  lines: Map<BoxLine, RowMatch>
  /** Rows without a line or checklist. */
  left: Set<ChecklistRow>
}

type Stretch = PlacedWords & { lineStart: number; lineEnd: number }

/** Finds the task of each checklist and line. Every row is used once. */
export function matchChecklists(texts: MatchInput): ChecklistMatches {
  const matching = startMatching(texts)
  matchLiveLines(matching)
  matchLiveTasks(matching)
  matchRewordedLines(matching)
  bringBackDeletedByApp(matching)
  holdDeletedByPerson(matching, texts.previousContent)
  const { tasks, lines, left } = matching
  return { tasks, lines, left }
}

type MatchInput = {
  checklists: readonly Checklist[]
  content: string
  previousContent: string
  rows: readonly ChecklistRow[]
}

type Matching = ReturnType<typeof startMatching>

function startMatching({ checklists, content, previousContent, rows }: MatchInput) {
  const tasks: ChecklistMatches['tasks'] = new Map()
  const lines: ChecklistMatches['lines'] = new Map()
  const left = new Set(rows)
  const places = new Map<ChecklistRow, { start: number; end: number } | null>()

  const shifted = anchorShift(previousContent, content)

  const placeOf = (row: ChecklistRow) => {
    let place = places.get(row)
    if (place === undefined) {
      const found = row.anchor && resolveBlockAnchor(content, shifted(row.anchor))
      place = found && found.state !== 'drifted' && found.end > found.start ? found : null
      places.set(row, place)
    }
    return place
  }
  const standsIn = (row: ChecklistRow, { lineStart, lineEnd }: Stretch) => {
    const place = placeOf(row)
    return place !== null && place.start >= lineStart && place.end <= lineEnd
  }
  const standsOnWords = (row: ChecklistRow, { wordsStart, wordsEnd }: Stretch) => {
    const place = placeOf(row)
    return place?.start === wordsStart && place.end === wordsEnd
  }

  return {
    checklists,
    tasks,
    lines,
    left,
    placeOf,
    standsOnWords,
    free: (test: (row: ChecklistRow) => boolean) => [...left].filter(test),
    /** The row whose words are exactly these, else the first one within the line. */
    standingOn(stretch: Stretch, candidates: readonly ChecklistRow[]) {
      const within = candidates.filter((row) => standsIn(row, stretch))
      return within.find((row) => standsOnWords(row, stretch)) ?? within[0]
    },
    liesOn: (row: ChecklistRow, stretch: Stretch) =>
      standsIn(row, stretch) || row.anchor?.anchorText === stretch.words,

    matchLine(line: BoxLine, row: ChecklistRow | undefined, how: RowMatch['how']) {
      if (row && !lines.has(line) && left.delete(row)) lines.set(line, { row, how })
    },
    matchTask(list: Checklist, row: ChecklistRow | undefined, how: RowMatch['how']) {
      if (row && !tasks.has(list) && left.delete(row)) tasks.set(list, { row, how })
    },
  }
}

function matchLiveLines(matching: Matching) {
  const { checklists, free, standingOn, standsOnWords, matchLine } = matching
  const allLines = checklists.flatMap((list) => list.lines)
  for (const line of allLines) matchLine(line, standingOn(line, free(isLiveLine)), 'live')
  for (const line of allLines) {
    const loneTask = free(isLoneTask).find((row) => standsOnWords(row, line))
    matchLine(line, loneTask, 'adopt')
  }
}

/** Lists keep the task of their heading, else that of their lines, else one of their name. */
function matchLiveTasks({ checklists, lines, free, placeOf, standingOn, matchTask }: Matching) {
  for (const list of checklists) {
    if (list.heading) matchTask(list, standingOn(list.heading, free(isLiveTask)), 'live')
  }
  for (const list of checklists) {
    matchTask(list, commonParent(list, lines, free(isLiveTask)), 'live')
  }
  for (const list of checklists) {
    const isNamesake = (row: ChecklistRow) =>
      isLiveTask(row) && row.subtasks.length > 0 && row.name === list.name && !placeOf(row)
    matchTask(list, free(isNamesake)[0], 'live')
  }
}

function matchRewordedLines({ checklists, tasks, lines, free, placeOf, matchLine }: Matching) {
  for (const list of checklists) {
    const taskId = tasks.get(list)?.row.id
    const leftOver = free((row) => isLiveLine(row) && row.parentId === taskId && !placeOf(row))
    for (const [line, row] of rewordedLines(list, lines, leftOver)) matchLine(line, row, 'live')
  }
}

function bringBackDeletedByApp(matching: Matching) {
  const { checklists, lines, free, liesOn, matchLine, matchTask } = matching
  for (const list of checklists) {
    const { heading } = list
    if (heading) {
      const task = free((row) => isRevivable(row) && row.parentId === null && liesOn(row, heading))
      matchTask(list, task[0], 'revive')
    }
    for (const line of list.lines) {
      const isItsTask = (row: ChecklistRow) =>
        isRevivable(row) && row.parentId !== null && liesOn(row, line)
      matchLine(line, lines.has(line) ? undefined : free(isItsTask)[0], 'revive')
    }
    matchTask(list, commonParent(list, lines, free(isRevivable)), 'revive')
  }
}

/** Only lines that stood there before: a line typed anew gets a new task. */
function holdDeletedByPerson(matching: Matching, previousContent: string) {
  const { checklists, lines, free, liesOn, matchLine, matchTask } = matching
  const wordsBefore = new Set(linesOf(previousContent).map((line) => readBoxLine(line)?.words))
  for (const list of checklists) {
    for (const line of list.lines) {
      if (lines.has(line) || !wordsBefore.has(line.words)) continue
      matchLine(line, free((row) => isDeletedByPerson(row) && liesOn(row, line))[0], 'held')
    }
    const isHeldWhole = list.lines.every((line) => lines.get(line)?.how === 'held')
    if (isHeldWhole) matchTask(list, commonParent(list, lines, free(isDeletedByPerson)), 'held')
  }
}

const isLiveLine = (row: ChecklistRow) => !row.gone && row.parentId !== null
const isLiveTask = (row: ChecklistRow) => !row.gone && row.parentId === null
const isLoneTask = (row: ChecklistRow) => isLiveTask(row) && row.subtasks.length === 0
const isRevivable = (row: ChecklistRow) => row.gone && row.revivable
const isDeletedByPerson = (row: ChecklistRow) => row.gone && !row.revivable

/** The task, among the candidates, under which most of the list's lines are. */
function commonParent(
  list: Checklist,
  lines: ChecklistMatches['lines'],
  candidates: readonly ChecklistRow[],
): ChecklistRow | undefined {
  const parentIds = list.lines.map((line) => lines.get(line)?.row.parentId)
  const linesUnder = ({ id }: ChecklistRow) =>
    parentIds.filter((parentId) => parentId === id).length
  return candidates
    .filter((row) => row.parentId === null && linesUnder(row) > 0)
    .sort((a, b) => linesUnder(b) - linesUnder(a))[0]
}

/**
 * Pairs lines whose words all changed with the tasks left over between the same
 * neighbours, where there are as many of both.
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
    return group.flatMap((line, place): [BoxLine, ChecklistRow][] => {
      const row = rows[place]
      return row ? [[line, row]] : []
    })
  })
}

/** Groups the entries without a match under the match before them. */
function groupByNeighbour<Entry>(
  entries: readonly Entry[],
  matchOf: (entry: Entry) => ChecklistRow | null,
): Map<ChecklistRow | null, Entry[]> {
  const groups = new Map<ChecklistRow | null, Entry[]>()
  let neighbour: ChecklistRow | null = null
  for (const entry of entries) {
    const match = matchOf(entry)
    if (match) neighbour = match
    else listUnder(groups, neighbour, entry)
  }
  return groups
}
