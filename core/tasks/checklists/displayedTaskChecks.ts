// Nothing uses this yet.

import type { ThingId } from '../../ids/recordId'
import { anchoredBox } from './anchoredBox'
import { isTickMark } from './boxLine'
import { changedBoxFor, changedOffsets } from './changedBoxes'
import { type ChecklistBoxes, type TaskLineLink, taskLineBoxByChar } from './tickChecklistLines'

/** `outcome` is the state of the action, such as "pending". */
type TaskActionChange<Phase extends string = string> = {
  actionId: string
  outcome: Phase
  before: string
  after: string
  lines: readonly (TaskLineLink & { taskId: ThingId })[]
}

type DisplayedCheck<Phase extends string = string> = {
  /** The offset of the character that changes when the box is ticked. */
  at: number
  checked: boolean
  taskId: ThingId
  actionId: string
  /** The action's `outcome`. */
  phase: Phase
}

/**
 * Finds the checkboxes in the current text that actions ticked or unticked. If several actions changed the same
 * checkbox, the last one wins.
 */
export function displayedTaskChecks<Phase extends string>(
  current: string,
  changes: readonly TaskActionChange<Phase>[],
  boxes?: ChecklistBoxes | null,
): DisplayedCheck<Phase>[] {
  const checks = new Map<number, DisplayedCheck<Phase>>()
  for (const change of changes) {
    const changed = changedOffsets(change.before, change.after) ?? new Set<number>()
    for (const line of change.lines) {
      const boxAt = taskLineBoxByChar(current, line, boxes)
      const check =
        boxAt === null
          ? checkByWords(current, change, line)
          : checkByChar(current, change, { boxAt, changed })
      if (!check) continue
      const { actionId, outcome: phase } = change
      checks.set(check.at, { ...check, taskId: line.taskId, actionId, phase })
    }
  }
  return [...checks.values()].sort((a, b) => a.at - b.at)
}

type Check = { at: number; checked: boolean }
type Texts = { before: string; after: string }

/** Null if the action didn't tick or untick the checkbox at `boxAt`, or if its line has changed since. */
function checkByChar(
  current: string,
  { before, after }: Texts,
  { boxAt, changed }: { boxAt: number; changed: ReadonlySet<number> },
): Check | null {
  // `current` may not contain the action's change. Then the checkbox has its old mark.
  const marksAt = (offset: number) => before.charAt(offset) + after.charAt(offset)
  const changedAt = changedBoxFor(after, current, boxAt, changed, marksAt)
  if (changedAt === null) return null
  const checked = isTickMark(after.charAt(changedAt))
  return checked === isTickMark(before.charAt(changedAt)) ? null : { at: boxAt, checked }
}

function checkByWords(current: string, { before, after }: Texts, line: TaskLineLink): Check | null {
  const boxBefore = anchoredBox(before, line)
  const boxAfter = anchoredBox(after, line)
  const boxNow = anchoredBox(current, line)
  if (!boxBefore || !boxAfter || !boxNow || boxBefore.ticked === boxAfter.ticked) return null
  return { at: boxNow.boxAt, checked: boxAfter.ticked }
}
