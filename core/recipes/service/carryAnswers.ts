import type { CarryOver } from '../records/recordContents'
import { isOpen } from './carrySummary'

/**
 * Records what the person wants to do with a change that couldn't be carried over to the recipe's new version. After
 * the last answer, the carry-over counts as seen, so the recipe's page no longer mentions it.
 */
export function withCarryAnswer(
  carryOver: CarryOver,
  changeId: string,
  { answer, at }: { answer: 'let_go' | 'added'; at: string },
): CarryOver {
  const entries = carryOver.entries.map((entry) =>
    entry.changeId === changeId && entry.answer === null
      ? { ...entry, answer, answeredAt: at }
      : entry,
  )
  const seenAt = entries.some(isOpen) ? carryOver.seenAt : (carryOver.seenAt ?? at)
  return { ...carryOver, entries, seenAt }
}
