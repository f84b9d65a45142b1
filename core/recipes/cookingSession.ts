import { z } from 'zod'

const changes = z.array(z.unknown())

/** One cook of a recipe, with what starting and changing it needs beside this. */
export const recipeCookingSessionSchema = z.looseObject({
  kind: z.literal('cooking_session'),
  sourceRevisionId: z.string(),
  personalChanges: changes,
  sessionChanges: changes,
  cookingServings: z.number().nullable(),
  batchScale: z.number(),
  /** Null while the person cooks. */
  finishedAt: z.string().nullable(),
})

export type CookingSession = z.infer<typeof recipeCookingSessionSchema>

/** Says that the recipe was made. */
export const recipeOccurrenceSchema = z.looseObject({
  kind: z.literal('occurrence'),
  sessionId: z.string().nullable(),
})

/** The finished session, and the record that the recipe was made in it. */
export function finishRecipeCook(
  session: CookingSession,
  made: { sessionId: string; occurredAt: string; note: string | null },
) {
  const { sourceRevisionId, personalChanges, sessionChanges, cookingServings, batchScale } = session
  const asCooked = {
    sourceRevisionId,
    personalChanges,
    sessionChanges,
    cookingServings,
    batchScale,
  }
  return {
    session: { ...session, finishedAt: made.occurredAt },
    occurrence: { kind: 'occurrence', ...asCooked, ...made },
  }
}
