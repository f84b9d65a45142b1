import type { ThingId } from '../../../ids/recordId'
import type { BlockAnchor } from '../../blockAnchor'
import type { TaskState } from '../../tickPlan'
import type { KeyedLine } from '../keyedChecklist'
import type { Hold } from '../linkedTask'
import type { LineTask } from './lineTask'

/**
 * Which part of the text the planner answers for. A device answers for what was typed on it: the
 * tasks of other lines may still be on their way.
 */
export type Share = {
  hasChanged(stretch: { lineStart: number; lineEnd: number }): boolean
  /** Whether a line that has no task gets one. */
  isNew(line: KeyedLine): boolean
  /** Whether the box was ticked or emptied, so that its task follows. */
  isTicked(line: KeyedLine): boolean
  /** Whether the task goes now that its line is gone. */
  isRemoved(task: LineTask): boolean
}

export type NewLineTask = {
  id: ThingId
  parentId: ThingId | null
  name: string
  state: TaskState
  sortKey: string | null
  spot: LineSpot
}

export type LineSpot = { anchor: BlockAnchor | null; lineChar: string | null }

/** Fields without a value stay as they are. */
export type LineTaskChange = {
  task: LineTask
  /** It was deleted with its line, which is back. */
  isBack?: true
  name?: string
  parentId?: ThingId
  sortKey?: string
  spot?: LineSpot
  state?: TaskState
}

/** A task that goes. `heir` is the other task of the same line, and gets what this one had. */
export type LineTaskRemoval = { task: LineTask; heir?: { id: ThingId; gets: Partial<Hold> } }

export type LineTaskPlan = {
  makes: NewLineTask[]
  changes: LineTaskChange[]
  removals: LineTaskRemoval[]
  /** Boxes that say something else than their tasks, which are right. */
  boxes: { boxAt: number; ticked: boolean }[]
}
