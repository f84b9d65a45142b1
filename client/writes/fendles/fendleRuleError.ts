/** A write refuses by a rule of fendles. Its message is for the person. */
export class FendleRuleError extends Error {
  override name = 'FendleRuleError'
}

/** Takes what the rules in `core/fendles/` answer. */
export function refuseIf(problem: string | null): void {
  if (problem !== null) throw new FendleRuleError(problem)
}

/** Undo never takes newer work back. */
export const FENDLE_CHANGED_SINCE = 'This fendle has changed since, so it was left as it is.'
