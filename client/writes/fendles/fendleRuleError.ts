/** The message is shown to the person. */
export class FendleRuleError extends Error {
  override name = 'FendleRuleError'
}

export function refuseIf(problem: string | null): void {
  if (problem !== null) throw new FendleRuleError(problem)
}

export const FENDLE_CHANGED_SINCE = 'This fendle has changed since, so it was left as it is.'
