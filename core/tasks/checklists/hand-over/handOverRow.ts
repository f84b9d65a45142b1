import type { ChecklistRecord } from '../checklistRecord'
import { type AddedValues, addedValuesOf, hasAddedValues, type LinkedTask } from '../linkedTask'

/** A task linked to the note, with the additional facts that `handOverChecklists` needs. */
export type HandOverRow = LinkedTask & {
  /** The task was deleted, but apparently not together with its line. */
  deletedWithoutLine: boolean
  /** How many live subtasks are stored, whether linked to the note or not. */
  liveChildren: number
}

export const isRevivable = (row: HandOverRow) =>
  row.gone && row.deletedWithLine && !row.deletedWithoutLine
export const wasDeletedWithoutLine = (row: HandOverRow) => row.gone && row.deletedWithoutLine

/**
 * The values that each row passes on when it is merged into the kept row. Rows with values that contradict the kept
 * row or an earlier one aren't included.
 */
export function mergeableRows(
  kept: HandOverRow,
  rows: readonly HandOverRow[],
  listName: string,
): Map<HandOverRow, Partial<AddedValues>> {
  const merged = addedValuesOf(kept, listName)
  const folded = new Map<HandOverRow, Partial<AddedValues>>()
  for (const row of rows) {
    const offered = Object.entries(addedValuesOf(row, listName)) as [
      keyof AddedValues,
      string | null,
    ][]
    const values = offered.filter(([, value]) => value !== null)
    if (values.some(([field, value]) => merged[field] !== null && merged[field] !== value)) continue
    const handedOver = Object.fromEntries(values.filter(([field]) => merged[field] === null))
    Object.assign(merged, handedOver)
    folded.set(row, handedOver)
  }
  return folded
}

/** Whether the person gave the task anything beyond what its line or list says, such as a due date. */
export function hasPersonsValues(
  row: HandOverRow,
  listName: string,
  stored: ChecklistRecord,
): boolean {
  const storedList = stored.lists.find(({ char }) => char !== null && char === row.lineChar)
  return hasAddedValues(row, storedList?.name ?? listName)
}
