/** The message can be shown to the person. */
export class FendleRuleError extends Error {
  override name = 'FendleRuleError'

  /** Used for logs, which must not contain the names of fendles. */
  override toString(): string {
    return this.name
  }
}

export function refuseIf(problem: string | null): void {
  if (problem !== null) throw new FendleRuleError(problem)
}

export const FENDLE_CHANGED_SINCE = 'This fendle has changed since, so it was left as it is.'
