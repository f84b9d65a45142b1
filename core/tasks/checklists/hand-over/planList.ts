import type { NoteId, ThingId } from '../../../ids/recordId'
import { anchorize, type BlockAnchor } from '../../blockAnchor'
import { checklistTaskName, TASK_NAME_FALLBACK } from '../../taskName'
import type { TaskState } from '../../tickPlan'
import { spaceSortKeys } from '../checklistSortKeys'
import { checklistLineTaskId, checklistListTaskId } from '../derivedTaskId'
import type { KeyedChecklist, KeyedLine } from '../keyedChecklist'
import { parseCharKey } from '../lineChars'
import { nearestFirst } from '../linkedTask'
import type { LineWords } from '../textLines'
import type { HandedLine, HandOver } from './handOverChecklists'
import type { LineTask } from './lineTask'
import type { EditScope, LineTaskChange, LineTaskPlan, NewLineTask } from './lineTaskPlan'

type ListContext = {
  noteId: NoteId
  content: string
  edit: EditScope
  /** The name that a list without a heading had before the change. */
  nameBefore: string | null
  byId: ReadonlyMap<string, LineTask>
  /** Live tasks without a parent that are linked to words in the note. */
  standaloneTasks: readonly LineTask[]
}

type ListPlan = Omit<LineTaskPlan, 'removals'>
type HandedList = HandOver['lists'][number]

export function planList(handed: HandedList, context: ListContext): ListPlan {
  const { list, task: decision, lines } = handed
  const { edit, byId, nameBefore } = context
  const plan: ListPlan = { makes: [], changes: [], boxes: [] }
  const keptTask = (decision?.kind === 'kept' && byId.get(decision.row.id)) || null
  const linesAndHeading = [
    ...lines.map(({ entry }) => entry.line),
    ...(list.heading ? [list.heading] : []),
  ]
  // Deleting a heading moves the lines below it to another list, even if their text hasn't changed.
  const listsBefore = lines.map(({ match }) => byId.get(match?.row.parentId ?? ''))
  const hasLostHeading = [keptTask, ...listsBefore].some(
    (task) => task?.anchor && edit.isRemoved(task),
  )
  const isRenamed =
    list.heading === null && keptTask?.name === nameBefore && list.name !== nameBefore
  const hasChanged = hasLostHeading || isRenamed || linesAndHeading.some(edit.hasChanged)
  // The person deleted the task of a "held" list, so no new one is created.
  if (decision?.kind === 'held' || !hasChanged) return plan

  const planned = lines.flatMap((line) => planLine(line, context))
  const listId = keptTask?.id ?? freeId(checklistListTaskId, list.listKey, context)
  if (
    listId === null ||
    (!keptTask && planned.every(({ staysUnderItsTask }) => staysUnderItsTask))
  ) {
    return plan
  }
  if (keptTask) plan.changes.push(changeOfList(handed, keptTask, context))
  else plan.makes.push(newListTask(listId, list, context))

  const sortKeys = spaceSortKeys(planned.map(({ task }) => task?.sortKey ?? null))
  for (const [index, line] of planned.entries()) {
    const sortKey = sortKeys[index] ?? null
    if (line.task) {
      const change = changeOfLine({ ...line, task: line.task }, { listId, sortKey }, context)
      plan.changes.push(change)
      const hasOtherState = stateOf(line.entry) !== (line.task.state ?? 'open')
      if (!hasOtherState || change.state) continue
      const { boxAt, ticked } = line.entry.line
      plan.boxes.push({ boxAt, ticked: !ticked })
    } else plan.makes.push(...newLineTask(line.entry, { listId, sortKey }, context))
  }
  return { ...plan, changes: plan.changes.filter(changesSomething) }
}

function changesSomething({ task: _, ...changes }: LineTaskChange): boolean {
  return Object.keys(changes).length > 0
}

type PlannedLine = {
  entry: KeyedLine
  /** Null if a new one has to be created. */
  task: LineTask | null
  /** The task was deleted with its line, and the line has been restored. */
  isBack: boolean
  staysUnderItsTask: boolean
}

function planLine(handed: HandedLine, { byId, standaloneTasks, edit }: ListContext): PlannedLine[] {
  const { entry, match, leftToPerson, staysUnderItsTask } = handed
  const task = match && byId.get(match.row.id)
  const isBack = match?.how === 'revive'
  if (isBack && !edit.hasChanged(entry.line)) return []
  if (task) return [{ entry, task, isBack, staysUnderItsTask }]
  if (leftToPerson) return []
  if (!edit.isNew(entry)) return []
  // The words were linked to a task before they got a checkbox.
  const sameWords = standaloneTasks.filter(
    ({ anchor, lineChar, liveChildren }) =>
      lineChar === null && liveChildren === 0 && anchor?.anchorText === entry.line.words,
  )
  const [adopted = null] = nearestFirst(sameWords, entry.line)
  return [{ entry, task: adopted, isBack: false, staysUnderItsTask: false }]
}

function changeOfList(
  { list, task: decision }: HandedList,
  task: LineTask,
  { content, nameBefore }: ListContext,
): LineTaskChange {
  const { heading, listKey } = list
  const isBack = decision?.kind === 'kept' && decision.revive
  const isReworded = heading !== null && task.anchor?.anchorText !== heading.words
  const name = newListName(task, list, nameBefore)
  return {
    task,
    ...(isBack && { isBack }),
    ...(name !== null && { name }),
    ...((isBack || isReworded || task.lineChar !== listKey) && {
      spot: { anchor: heading && anchorOf(content, heading), lineChar: listKey },
    }),
  }
}

/** Null if the task keeps its name. A name chosen by the person stays until the heading changes. */
function newListName(
  { name, anchor }: LineTask,
  list: KeyedChecklist,
  nameBefore: string | null,
): string | null {
  if (list.name === name) return null
  const givenName = anchor ? checklistTaskName(anchor.anchorText) : nameBefore
  const isReworded = list.heading !== null && anchor?.anchorText !== list.heading.words
  return isReworded || (list.heading === null && name === givenName) ? list.name : null
}

type ListSlot = { listId: ThingId; sortKey: string | null }

function changeOfLine(
  { entry, task, isBack, staysUnderItsTask }: PlannedLine & { task: LineTask },
  { listId, sortKey }: ListSlot,
  { content, edit }: ListContext,
): LineTaskChange {
  const { line, key } = entry
  const hasChanged = isBack || edit.hasChanged(line)
  const isReworded = hasChanged && task.anchor?.anchorText !== line.words
  const hasMoved = hasChanged && (isReworded || isBack || key !== task.lineChar)
  const name = nameOfLine(line)
  const state = stateOf(entry)
  return {
    task,
    ...(isBack && { isBack }),
    ...(isReworded && name !== task.name && { name }),
    ...(!staysUnderItsTask && task.parentId !== listId && { parentId: listId }),
    ...(!staysUnderItsTask && sortKey !== null && sortKey !== task.sortKey && { sortKey }),
    ...(hasMoved && { spot: { anchor: anchorOf(content, line), lineChar: key } }),
    ...(state !== (task.state ?? 'open') && (isBack || edit.isToggled(entry)) && { state }),
  }
}

function newListTask(
  id: ThingId,
  { name, heading, listKey, lines }: KeyedChecklist,
  { content }: ListContext,
) {
  const isDone = lines.every(({ line }) => line.ticked)
  const spot = { anchor: heading && anchorOf(content, heading), lineChar: listKey }
  return {
    id,
    parentId: null,
    name,
    state: isDone ? 'done' : 'open',
    sortKey: null,
    spot,
  } as const
}

function newLineTask(
  entry: KeyedLine,
  { listId, sortKey }: ListSlot,
  context: ListContext,
): NewLineTask[] {
  const { line, key } = entry
  const id = freeId(checklistLineTaskId, key, context)
  if (id === null) return []
  const spot = { anchor: anchorOf(context.content, line), lineChar: key }
  return [{ id, parentId: listId, name: nameOfLine(line), state: stateOf(entry), sortKey, spot }]
}

/** Derives the same id on every device. If the usual id is already taken, derives another. */
function freeId(
  idOf: typeof checklistLineTaskId,
  key: string | null,
  { noteId, byId }: ListContext,
): ThingId | null {
  const char = parseCharKey(key)
  if (!char) return null
  const id = idOf(noteId, char)
  return byId.has(id) ? idOf(`${noteId}:again`, char) : id
}

function nameOfLine({ words }: LineWords): string {
  return checklistTaskName(words) ?? TASK_NAME_FALLBACK
}

function stateOf({ line }: KeyedLine): TaskState {
  return line.ticked ? 'done' : 'open'
}

function anchorOf(content: string, { wordsStart, wordsEnd }: LineWords): BlockAnchor {
  return anchorize(content, wordsStart, wordsEnd)
}
