import type { ThingId } from '../../../ids/recordId'
import type { BlockAnchor } from '../../blockAnchor'
import type { TaskState } from '../../tickPlan'
import type { KeyedLine } from '../keyedChecklist'
import type { AddedValues } from '../linkedTask'
import type { LineTask } from './lineTask'

/**
 * The lines whose tasks the plan may change. A device only plans for lines that were edited on that
 * device, because the tasks of other lines may not have synced yet.
 */
export type EditScope = {
  hasChanged(stretch: { lineStart: number; lineEnd: number }): boolean
  /** Whether a line without a task should get one. */
  isNew(line: KeyedLine): boolean
  /** Whether the checkbox was ticked or unticked, so that its task must follow. */
  isToggled(line: KeyedLine): boolean
  /** Whether the edit may have removed the task's line. Whether the line is really gone is checked separately. */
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

/** Missing fields stay as they are. */
export type LineTaskChange = {
  task: LineTask
  /** The task was deleted with its line, and the line has been restored. */
  isBack?: true
  name?: string
  parentId?: ThingId
  sortKey?: string
  spot?: LineSpot
  state?: TaskState
}

/** A task to delete. `heir` is another task for the same line or list, which takes over its values. */
export type LineTaskRemoval = { task: LineTask; heir?: { id: ThingId; gets: Partial<AddedValues> } }

export type LineTaskPlan = {
  makes: NewLineTask[]
  changes: LineTaskChange[]
  removals: LineTaskRemoval[]
  /** Checkboxes to tick or untick, so that they match their tasks. */
  boxes: { boxAt: number; ticked: boolean }[]
}
