import { isSameValue } from '../../values/isSameValue'
import { type CarryOver, recipeCarryOverSchema } from '../records/recordContents'
import { isOpen } from '../service/carrySummary'
import { notAllowed, type RecipeProblem } from './recipeProblem'

/**
 * Checks a device's write to a carry-over record. Such a record lists which of the person's changes fit a new version
 * of the recipe. The server creates it, and devices add the person's answer to each change that didn't fit.
 */
export function carryOverProblem(
  op: 'upsert' | 'delete',
  next: unknown,
  stored: unknown,
): RecipeProblem | null {
  const before = recipeCarryOverSchema.safeParse(stored).data
  const after = recipeCarryOverSchema.safeParse(next).data
  // For changes that the server didn't have yet, devices create the record themselves.
  if (stored === null && after && isQuestion(after)) return null
  if (op === 'delete' || !before || !after || !isSameValue(findings(before), findings(after))) {
    return notAllowed('Source readings cannot be edited.')
  }
  const isAnsweredAgain = before.entries.some(
    ({ answer }, index) => answer !== null && answer !== after.entries[index]?.answer,
  )
  if (!isAnsweredAgain) return null
  return notAllowed('This change was already answered. Open the recipe again.')
}

/** Whether the record only asks what to do with changes that didn't fit. */
export function isQuestion({ status, entries }: CarryOver): boolean {
  return status === 'done' && entries.length > 0 && entries.every(isOpen)
}

function findings({ fromVersionId, toVersionId, status, entries }: CarryOver) {
  const outcomes = entries.map(({ changeId, outcome, reason }) => ({ changeId, outcome, reason }))
  return { fromVersionId, toVersionId, status, outcomes }
}
