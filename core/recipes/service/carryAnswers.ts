import type { CarryOver } from '../records/recordContents'

/** The record once the person has said what becomes of a change that didn't fit. */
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
