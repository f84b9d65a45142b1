import type { ThingId } from '../../ids/recordId'
import { anchorize, type BlockAnchor } from '../blockAnchor'
import { checklistTaskName, TASK_NAME_FALLBACK } from '../taskName'
import type { TaskState } from '../tickPlan'
import { anchoredBox } from './anchoredBox'
import type { BoxLine } from './boxLine'
import { spaceSortKeys } from './checklistSortKeys'
import { type Checklist, checklistNameFromTitle, parseChecklists } from './checklists'
import { hasAddedValues } from './linkedTask'
import { type ChecklistRow, matchChecklists, type RowMatch } from './matchChecklists'
import type { LineWords } from './textLines'

/** A write to a task. Null leaves a field unchanged; without an id, a task is created. */
export type ChecklistWrite = {
  id: string | null
  name: string | null
  state: TaskState | null
  revive: boolean
  anchor: BlockAnchor | null
  writeAnchor: boolean
}

type ChecklistLineWrite = ChecklistWrite & {
  line: BoxLine
  /** The line gets an existing task that wasn't part of a checklist. */
  adopt: boolean
  /** The task moves below this checklist's task. */
  reparent: boolean
  sortKey?: string
}

type ChecklistGroup = {
  checklist: Checklist
  task: ChecklistWrite
  subtasks: ChecklistLineWrite[]
}

type ChecklistPlan = { groups: ChecklistGroup[]; deletes: string[] }

type NoteVersion = { content: string; title: string | null }

type ChecklistPlanInput = NoteVersion & {
  previous?: NoteVersion
  /** Oldest first. */
  rows: readonly ChecklistRow[]
  /** "read" plans no deletions. */
  mode: 'person_edit' | 'read'
}

/** Plans the tasks for the checklists in a text. If there is a `Y.Text`, use `planLineTasks`. */
export function planChecklists(input: ChecklistPlanInput): ChecklistPlan {
  const { content, title, rows, mode, previous = { content, title } } = input
  const checklists = parseChecklists(content, title)
  const { tasks, lines, unmatched } = matchChecklists({
    checklists,
    content,
    previousContent: previous.content,
    rows,
  })

  const unmatchedIds = new Set([...unmatched].filter((row) => !row.gone).map(({ id }) => id))

  const groups = checklists.map((checklist) => {
    const task = tasks.get(checklist)
    const matches = checklist.lines.map((line) => lines.get(line))
    const sortKeys = spaceSortKeys(matches.map((match) => match?.row.sortKey ?? null))
    return {
      checklist,
      task: taskWrite(checklist, task, { content, previous }),
      subtasks: checklist.lines.map((line, index) => {
        const match = matches[index]
        const sortKey = match?.how === 'held' ? null : sortKeys[index]
        return {
          ...lineWrite(line, match, content),
          line,
          adopt: match?.how === 'adopt',
          reparent: keepsTask(match) && mustMoveTo(task?.row.id, match.row, unmatchedIds),
          ...(sortKey && { sortKey }),
        }
      }),
    }
  })
  const deletes = mode === 'read' ? [] : rowsWithoutLine(unmatched, lines, previous.content)
  return { groups, deletes }
}

function lineWrite(line: BoxLine, match: RowMatch | undefined, content: string): ChecklistWrite {
  if (match?.how === 'held') return untouched(match.row)
  const name = checklistTaskName(line.words) ?? TASK_NAME_FALLBACK
  const state = line.ticked ? 'done' : 'open'
  const anchorFields = anchorWrite(line, match, content)
  if (!match) return { id: null, name, state, revive: false, ...anchorFields }

  const { row, how } = match
  // A name chosen by the person is kept until the line changes.
  const isReworded = row.anchor?.anchorText !== line.words && name !== row.name
  return {
    id: row.id,
    name: isReworded ? name : null,
    state: state === (row.state ?? 'open') ? null : state,
    revive: how === 'revive',
    ...anchorFields,
  }
}

function taskWrite(
  checklist: Checklist,
  match: RowMatch | undefined,
  { content, previous }: { content: string; previous: NoteVersion },
): ChecklistWrite {
  if (match?.how === 'held') return untouched(match.row)
  const { heading, name, lines } = checklist
  const anchorFields = heading
    ? anchorWrite(heading, match, content)
    : { anchor: null, writeAnchor: false }
  if (!match) {
    const state = lines.every(({ ticked }) => ticked) ? 'done' : 'open'
    return { id: null, name, state, revive: false, ...anchorFields }
  }

  const { row, how } = match
  const isReworded = heading
    ? row.anchor?.anchorText !== heading.words
    : row.name === checklistNameFromTitle(previous.title, previous.content)
  return {
    id: row.id,
    name: isReworded && name !== row.name ? name : null,
    state: null,
    revive: how === 'revive',
    ...anchorFields,
  }
}

function untouched({ id }: ChecklistRow): ChecklistWrite {
  return { id, name: null, state: null, revive: false, anchor: null, writeAnchor: false }
}

function anchorWrite(
  { wordsStart, wordsEnd, words }: LineWords,
  match: RowMatch | undefined,
  content: string,
): Pick<ChecklistWrite, 'anchor' | 'writeAnchor'> {
  const stored = match?.row.anchor
  const isStored = stored?.anchorStart === wordsStart && stored.anchorText === words
  return { anchor: anchorize(content, wordsStart, wordsEnd), writeAnchor: !isStored }
}

function keepsTask(match: RowMatch | undefined): match is RowMatch {
  return match !== undefined && match.how !== 'held'
}

/**
 * Whether a line's task has to move below the task of its checklist. It stays below its current parent if that
 * parent's heading was removed from the text, because the heading may come back.
 */
function mustMoveTo(
  taskId: ThingId | undefined,
  { parentId }: ChecklistRow,
  unmatchedIds: ReadonlySet<string>,
): boolean {
  return parentId === null || (parentId !== taskId && !unmatchedIds.has(parentId))
}

/**
 * The tasks to delete: those whose line was removed from the text, and parent tasks that lost all their subtasks. A
 * duplicate task of a line that still exists is only deleted if the person added nothing to it.
 */
function rowsWithoutLine(
  unmatched: ReadonlySet<ChecklistRow>,
  lines: ReadonlyMap<BoxLine, RowMatch>,
  previousContent: string,
): string[] {
  const boxBefore = ({ anchor }: ChecklistRow) =>
    anchor ? anchoredBox(previousContent, anchor)?.boxAt : undefined
  const matchedBoxes = new Set([...lines.values()].map(({ row }) => boxBefore(row)))
  const live = [...unmatched].filter((row) => !row.gone)
  const lost = live
    .filter((row) => {
      const box = boxBefore(row)
      if (row.parentId === null || box === undefined) return false
      return !matchedBoxes.has(box) || !hasAddedValues(row, row.name)
    })
    .map(({ id }) => id)
  const emptied = live.filter(
    ({ parentId, subtasks }) =>
      parentId === null && subtasks.length > 0 && subtasks.every(({ id }) => lost.includes(id)),
  )
  return [...lost, ...emptied.map(({ id }) => id)]
}
