import type { ThingId } from '../../ids/recordId'
import type { BlockAnchor } from '../blockAnchor'
import { checklistTaskName } from '../taskName'
import type { TaskState } from '../tickPlan'

type HeldField = 'dueOn' | 'dueTime' | 'dueZone' | 'suggestAfter' | 'remind' | 'recurrence'

/** What the person put on a task beyond what its line says. */
export type Hold = Record<HeldField | 'name', string | null>

/** A task linked to a note, as both planners read it. */
export type LinkedTask = {
  id: ThingId
  /** Null for the task of a whole checklist. */
  parentId: ThingId | null
  name: string
  state: TaskState | null
  anchor: BlockAnchor | null
  /** The document character that its line started with, when that was known. */
  lineChar: string | null
  gone: boolean
  /** Deleted by the app, not by the person, so that it may come back with its line. */
  revivable: boolean
  values: Partial<Record<HeldField, string | null>>
}

export const isLive = (task: LinkedTask) => !task.gone
export const isListTask = (task: LinkedTask) => task.parentId === null

/** The tasks by the distance of their stored place; equal ones keep their order. */
export function nearestFirst<Task extends LinkedTask>(
  tasks: readonly Task[],
  { wordsStart }: { wordsStart: number },
): Task[] {
  const distance = ({ anchor }: Task) => Math.abs((anchor?.anchorStart ?? 0) - wordsStart)
  return [...tasks].sort((a, b) => distance(a) - distance(b))
}

/** How many of the tasks are under each list task, by its id. */
export function countByParent(tasks: readonly LinkedTask[]): Map<ThingId, number> {
  const counts = new Map<ThingId, number>()
  for (const { parentId } of tasks) {
    if (parentId !== null) counts.set(parentId, (counts.get(parentId) ?? 0) + 1)
  }
  return counts
}

/** `listName` is the name that the task would get if it has no words of its own in the text. */
export function holdOf({ name, anchor, values }: LinkedTask, listName: string): Hold {
  const { dueOn = null, dueTime = null, dueZone = null } = values
  const { suggestAfter = null, remind = null, recurrence = null } = values
  const givenName = anchor ? checklistTaskName(anchor.anchorText) : listName
  const ownName = givenName === null || name === givenName ? null : name
  return { dueOn, dueTime, dueZone, suggestAfter, remind, recurrence, name: ownName }
}

export function holdsSomething(task: LinkedTask, listName: string): boolean {
  return Object.values(holdOf(task, listName)).some((value) => value !== null)
}

/**
 * The first of the deleted tasks. Two devices can each have made one for its line: then the one
 * on which the person put something.
 */
export function firstToBringBack<Task extends LinkedTask>(
  tasks: readonly Task[],
): Task | undefined {
  const lineOf = ({ lineChar, anchor }: Task) => lineChar ?? anchor?.anchorStart
  const [first] = tasks
  if (!first) return undefined
  const ofItsLine = tasks.filter((task) => lineOf(task) === lineOf(first))
  return ofItsLine.find((task) => holdsSomething(task, task.name)) ?? first
}
