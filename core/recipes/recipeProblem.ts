/** Why a change of a recipe can't be made: by a rule, or because something is no longer as it was. */
export type RecipeProblem = { reason: 'not_allowed' | 'changed'; message: string }

export function notAllowed(message: string): RecipeProblem {
  return { reason: 'not_allowed', message }
}

export function changed(message: string): RecipeProblem {
  return { reason: 'changed', message }
}
