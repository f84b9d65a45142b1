import { storedInstant } from '../../dates/isoInstant'
import { RecipeRuleError } from './recipeRuleError'
import type { CookingSession, Occurrence, PersonalChange } from './recordContents'

export type CookAction =
  | { type: 'move'; stepId: string }
  /** Ticks or unticks an ingredient of a step. */
  | { type: 'check'; stepId: string; useId: string; checked: boolean }
  /** Changes the recipe for this cooking session only. */
  | { type: 'change'; change: PersonalChange }

export function sessionAfter(session: CookingSession, action: CookAction): CookingSession {
  switch (action.type) {
    case 'move':
      return { ...session, currentStepId: action.stepId }
    case 'check': {
      const { stepId, useId: ingredientUseId, checked } = action
      const others = session.checkedUses.filter(
        (other) => other.stepId !== stepId || other.ingredientUseId !== ingredientUseId,
      )
      return {
        ...session,
        checkedUses: checked ? [...others, { stepId, ingredientUseId }] : others,
      }
    }
    case 'change':
      return {
        ...session,
        sessionChanges: [...session.sessionChanges, action.change],
        sessionChangesRevision: session.sessionChangesRevision + 1,
        finishedWeight: null,
      }
  }
}

export function finishRecipeCook(
  session: CookingSession,
  made: { sessionId: string; occurredAt: string; note: string | null },
): { session: CookingSession; occurrence: Occurrence } {
  if (storedInstant(made.occurredAt) === null) {
    throw new RecipeRuleError('A cook, occurrence and date are required.')
  }
  const { sourceRevisionId, personalChanges, sessionChanges, cookingServings, batchScale } = session
  const finishedAt = session.finishedAt ?? made.occurredAt
  return {
    session: { ...session, finishedAt },
    occurrence: {
      kind: 'occurrence',
      sourceRevisionId,
      personalChanges,
      sessionChanges,
      cookingServings,
      batchScale,
      sessionId: made.sessionId,
      occurredAt: finishedAt,
      note: made.note,
    },
  }
}
