import type { ThingId } from '../../ids/recordId'
import type { BlockAnchor } from '../blockAnchor'
import { checklistTaskName } from '../taskName'
import type { TaskState } from '../tickPlan'

type ScheduleField = 'dueOn' | 'dueTime' | 'dueZone' | 'suggestAfter' | 'remind' | 'recurrence'

/** What the person added to a task beyond the words of its line, such as a due date. */
export type AddedValues = Record<ScheduleField | 'name', string | null>

export type LinkedTask = {
  id: ThingId
  /** Null for the task of a whole checklist, and for a task that isn't in one. */
  parentId: ThingId | null
  name: string
  state: TaskState | null
  anchor: BlockAnchor | null
  /**
   * The permanent id of the first character of the task's checkbox or heading, used to find the
   * task's line after edits. Null if unknown.
   */
  lineChar: string | null
  gone: boolean
  /** Whether the task was deleted together with its line, so that it can be restored with it. */
  deletedWithLine: boolean
  values: Partial<Record<ScheduleField, string | null>>
}

export const isLive = (task: LinkedTask) => !task.gone
export const isListTask = (task: LinkedTask) => task.parentId === null

/** The tasks of single lines: subtasks, and those that the person has made tasks of their own. */
export function lineTasksAmong<Task extends LinkedTask>(tasks: readonly Task[]): Task[] {
  const listIds = new Set(tasks.map(({ parentId }) => parentId))
  const isOwn = ({ id, anchor, lineChar }: Task) => anchor && lineChar && !listIds.has(id)
  return tasks.filter((task) => !isListTask(task) || isOwn(task))
}

export function nearestFirst<Task extends LinkedTask>(
  tasks: readonly Task[],
  { wordsStart }: { wordsStart: number },
): Task[] {
  const distance = ({ anchor }: Task) => Math.abs((anchor?.anchorStart ?? 0) - wordsStart)
  return [...tasks].sort((a, b) => distance(a) - distance(b))
}

export function countByParent(tasks: readonly LinkedTask[]): Map<ThingId, number> {
  const counts = new Map<ThingId, number>()
  for (const { parentId } of tasks) {
    if (parentId !== null) counts.set(parentId, (counts.get(parentId) ?? 0) + 1)
  }
  return counts
}

/**
 * The task's name only counts as added if the person changed it. `listName` is the name that the
 * app gives to a task without an `anchor`, such as the task of a list without a heading.
 */
export function addedValuesOf({ name, anchor, values }: LinkedTask, listName: string): AddedValues {
  const { dueOn = null, dueTime = null, dueZone = null } = values
  const { suggestAfter = null, remind = null, recurrence = null } = values
  const givenName = anchor ? checklistTaskName(anchor.anchorText) : listName
  const ownName = givenName === null || name === givenName ? null : name
  return { dueOn, dueTime, dueZone, suggestAfter, remind, recurrence, name: ownName }
}

export function hasAddedValues(task: LinkedTask, listName: string): boolean {
  return Object.values(addedValuesOf(task, listName)).some((value) => value !== null)
}

/**
 * Chooses the first of these deleted tasks. If two devices each created a task for the same line, prefers the one to
 * which the person added something.
 */
export function chooseTaskToRestore<Task extends LinkedTask>(
  tasks: readonly Task[],
): Task | undefined {
  const lineOf = ({ lineChar, anchor }: Task) => lineChar ?? anchor?.anchorStart
  const [first] = tasks
  if (!first) return undefined
  const ofItsLine = tasks.filter((task) => lineOf(task) === lineOf(first))
  return ofItsLine.find((task) => hasAddedValues(task, task.name)) ?? first
}
