import type { CarryOver } from '../records/recordContents'

/** Adds the person's answer about a change that didn't fit to the record. */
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
  return { ...carryOver, entries }
}
