import type { CarryOver } from '../records/recordContents'
import { isOpen } from './carrySummary'

/**
 * Adds the person's answer about a change that didn't fit to the record. After the last answer, the recipe no longer
 * needs to say what happened to the changes.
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
