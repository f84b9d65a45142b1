import type { ChecklistRecord } from '../checklistRecord'
import { type Hold, holdOf, holdsSomething, type LinkedTask } from '../linkedTask'

/** A task linked to the note, as the hand-over reads it. */
export type HandOverRow = LinkedTask & {
  /** It went into another task for the same place. */
  folded: boolean
  /** The person deleted the task and left its line. */
  heldByPerson: boolean
  removedWithTask: boolean
  /** The live subtasks that the store knows, linked to the note or not. */
  liveChildren: number
}

export const isRevivable = (row: HandOverRow) =>
  row.gone && row.revivable && !row.folded && !row.heldByPerson
export const isHeld = (row: HandOverRow) => row.gone && row.heldByPerson && !row.folded

/**
 * What each of the rows hands over when they fold into the kept one. Rows that say something
 * else than it, or than a row before them, are missing.
 */
export function foldedInto(
  kept: HandOverRow,
  rows: readonly HandOverRow[],
  listName: string,
): Map<HandOverRow, Partial<Hold>> {
  const hold = holdOf(kept, listName)
  const folded = new Map<HandOverRow, Partial<Hold>>()
  for (const row of rows) {
    const offered = Object.entries(holdOf(row, listName)) as [keyof Hold, string | null][]
    const said = offered.filter(([, value]) => value !== null)
    if (said.some(([field, value]) => hold[field] !== null && hold[field] !== value)) continue
    const handedOver = Object.fromEntries(said.filter(([field]) => hold[field] === null))
    Object.assign(hold, handedOver)
    folded.set(row, handedOver)
  }
  return folded
}

/** Whether the person put something on the task beyond what its line or list says. */
export function personSet(row: HandOverRow, listName: string, stored: ChecklistRecord): boolean {
  const storedList = stored.lists.find(({ char }) => char !== null && char === row.lineChar)
  return holdsSomething(row, storedList?.name ?? listName)
}
