import type * as Y from 'yjs'
import type { NoteId } from '../../../ids/recordId'
import { parseChecklists } from '../checklists'
import { type KeyedChecklist, keyedChecklist } from '../keyedChecklist'
import { lineCharsOf, parseCharKey } from '../lineChars'
import { isListTask, isLive, lineTasksAmong } from '../linkedTask'
import { type HandOver, handOverChecklists } from './handOverChecklists'
import type { LineTask } from './lineTask'
import type { EditScope, LineTaskChange, LineTaskPlan, LineTaskRemoval } from './lineTaskPlan'
import { matchByText } from './matchByText'
import { planList } from './planList'
import { recordOfTasks } from './recordOfTasks'

type Input = {
  noteId: NoteId
  title: string | null
  body: Y.Text
  tasks: readonly LineTask[]
  /** The text before the change. Null if there was none or it isn't known. */
  before: string | null
  /** A list without a heading is named after the note. This is that name before the change. */
  nameBefore: string | null
  edit: EditScope
}

/**
 * Plans which tasks to create, change and delete so that they match the checklists in a note's
 * text. Finds a task's line mainly by `lineChar`, the permanent id of one of the line's characters.
 */
export function planLineTasks(input: Input): LineTaskPlan {
  const { noteId, title, body, before, nameBefore } = input
  const content = body.toString()
  const { tasks, lost } =
    before === null
      ? { tasks: input.tasks, lost: new Set<string>() }
      : matchByText(input.tasks, { before, body })
  const chars = lineCharsOf(body)
  const lists = parseChecklists(content, title).map((list) => keyedChecklist(list, content, chars))
  const edit = withWholeLists(input.edit, lists, tasks)
  const lines = lists.flatMap((list) => list.lines)
  const keysNow = new Set(lines.map(({ key }) => key))
  const ofLines = new Set(lineTasksAmong(tasks))
  const rows = tasks.map((task) => ({
    ...task,
    // If the person deletes a task but keeps its line, the line gets no new task. If they delete
    // the line too and type it again, it gets one.
    deletedWithoutLine:
      task.deletedWithoutLine && (!ofLines.has(task) || keysNow.has(task.lineChar)),
  }))
  const handOver = handOverChecklists({
    content,
    title,
    chars,
    isKnown(key) {
      const id = parseCharKey(key)
      return id !== null && chars.holds(id)
    },
    stored: recordOfTasks(rows, lists, edit),
    scope: noteId,
    rows,
    onlyLines: new Set(lines.filter(edit.isNew).flatMap(({ key }) => key ?? [])),
  })

  const standaloneTasks = tasks.filter((task) => isListTask(task) && isLive(task) && task.anchor)
  const byId = new Map(tasks.map((task) => [task.id, task]))
  const context = { noteId, content, byId, standaloneTasks, nameBefore, edit }
  const plans = handOver.lists.map((list) => planList(list, context))
  const makes = plans.flatMap((plan) => plan.makes)
  const changes = plans.flatMap((plan) => plan.changes)
  const stays = new Set(changes.map(({ task }) => task.id))
  const removals = [
    ...planRemovals(handOver, tasks, { edit, changes }),
    ...tasks.filter((task) => lost.has(task.id) && isLive(task)).map((task) => ({ task })),
  ].filter(({ task }) => !stays.has(task.id))
  const boxes = plans.flatMap((plan) => plan.boxes).sort((a, b) => a.boxAt - b.boxAt)
  return { makes, changes, removals, boxes }
}

/** Plans the tasks for the checklists of a new note. */
export function planTasksOfNewNote(noteId: NoteId, document: Y.Doc): LineTaskPlan {
  const yes = () => true
  return planLineTasks({
    noteId,
    title: document.getText('title').toString(),
    body: document.getText('body'),
    tasks: [],
    before: null,
    nameBefore: null,
    edit: { hasChanged: yes, isNew: yes, isToggled: yes, isRemoved: yes },
  })
}

/**
 * Copied, imported and shared notes have no tasks at first. The first change to a line creates
 * tasks for its whole list. Otherwise, the task list would show only that line.
 */
function withWholeLists(
  edit: EditScope,
  lists: readonly KeyedChecklist[],
  tasks: readonly LineTask[],
): EditScope {
  const ids = new Set<string | null>(tasks.map(({ id }) => id))
  // Ignore standalone tasks with the same words as a line. Also ignore tasks whose list has no task
  // yet: the server creates that one last, so other lines may still need tasks.
  const lineTasks = tasks.filter(({ parentId }) => ids.has(parentId))
  const linesWithTask = new Set(
    lineTasks.map(({ lineChar, anchor }) => lineChar ?? anchor?.anchorText),
  )
  const changedLists = lists.filter(
    ({ lines }) =>
      lines.some((line) => edit.isNew(line) || edit.isToggled(line)) &&
      !lines.some(
        ({ key, line }) =>
          linesWithTask.has(line.words) || (key !== null && linesWithTask.has(key)),
      ),
  )
  const whole = new Set(
    changedLists.flatMap(({ lines }) => lines.map(({ line }) => line.lineStart)),
  )
  return { ...edit, isNew: (entry) => whole.has(entry.line.lineStart) || edit.isNew(entry) }
}

function planRemovals(
  { removals }: HandOver,
  tasks: readonly LineTask[],
  { edit, changes }: { edit: EditScope; changes: readonly LineTaskChange[] },
): LineTaskRemoval[] {
  const byId = new Map(tasks.map((task) => [task.id, task]))
  const found = removals.flatMap((removal): LineTaskRemoval[] => {
    const task = byId.get(removal.id)
    if (!task) return []
    if (removal.why === 'line_gone') return [{ task }]
    return [{ task, heir: { id: removal.into, gets: removal.handOver ?? {} } }]
  })
  const gone = new Set(found.filter(({ task }) => edit.isRemoved(task)).map(({ task }) => task.id))
  const removed = found.filter(({ task }) => gone.has(task.id))
  const moved = changes.filter(({ parentId }) => parentId !== undefined)
  const listsThatLostLines = new Set(
    [...removed, ...moved].flatMap(({ task }) => task.parentId ?? []),
  )
  return found.filter(({ task }) => gone.has(task.id) || listsThatLostLines.has(task.id))
}
