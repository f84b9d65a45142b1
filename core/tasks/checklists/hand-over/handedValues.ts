import { checklistTaskName } from '../../taskName'
import type { ChecklistRecord } from '../checklistRecord'
import { HANDED_FIELDS, type HandOverRow, type Hold } from './handOverRow'

export function holdOf(row: HandOverRow, checklistName: string): Hold {
  const { dueOn = null, dueTime = null, dueZone = null } = row.values
  const { suggestAfter = null, remind = null, recurrence = null } = row.values
  const name = ownName(row, checklistName)
  return { dueOn, dueTime, dueZone, suggestAfter, remind, recurrence, name }
}

/** What the row adds to the hold; null when the two say different things. */
export function handOverFrom(
  hold: Hold,
  row: HandOverRow,
  checklistName: string,
): Partial<Hold> | null {
  const handedOver: Partial<Hold> = {}
  const offered = holdOf(row, checklistName)
  for (const field of [...HANDED_FIELDS, 'name'] as const) {
    if (offered[field] === null) continue
    if (hold[field] === null) handedOver[field] = offered[field]
    else if (hold[field] !== offered[field]) return null
  }
  return handedOver
}

/** Whether the person put something on the task beyond what its line says. */
export function personSet(
  row: HandOverRow,
  checklistName: string,
  stored: ChecklistRecord,
): boolean {
  if (HANDED_FIELDS.some((field) => row.values[field] != null)) return true
  const storedName = stored.lists.find(({ char }) => char !== null && char === row.lineChar)?.name
  const expected = row.anchor
    ? checklistTaskName(row.anchor.anchorText)
    : (storedName ?? checklistName)
  return expected !== null && row.name !== expected
}

function ownName(row: HandOverRow, checklistName: string): string | null {
  const expected = row.anchor ? checklistTaskName(row.anchor.anchorText) : checklistName
  return expected === null || row.name === expected ? null : row.name
}
