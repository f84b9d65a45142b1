import { z } from 'zod'
import { notAllowed, type RecipeProblem } from './recipeProblem'
import { recipeValuesEqual } from './recipeValuesEqual'

const carryOverSchema = z.looseObject({
  kind: z.literal('carry_over'),
  fromVersionId: z.string(),
  toVersionId: z.string(),
  status: z.string(),
  entries: z.array(
    z.looseObject({ changeId: z.string(), outcome: z.string(), answer: z.string().nullable() }),
  ),
})

type CarryOver = z.infer<typeof carryOverSchema>

/**
 * The server says how the person's changes came onto a new reading of the recipe. A device may only
 * answer for those that didn't fit, each of them once.
 */
export function carryOverProblem(
  op: 'upsert' | 'delete',
  next: unknown,
  stored: unknown,
): RecipeProblem | null {
  const before = carryOverSchema.safeParse(stored).data
  const after = carryOverSchema.safeParse(next).data
  if (
    op === 'delete' ||
    !before ||
    !after ||
    !recipeValuesEqual(findings(before), findings(after))
  ) {
    return notAllowed('Source readings cannot be edited.')
  }
  const isAnsweredAgain = before.entries.some(
    ({ answer }, index) => answer !== null && answer !== after.entries[index]?.answer,
  )
  if (!isAnsweredAgain) return null
  return notAllowed('This change was already answered. Open the recipe again.')
}

function findings({ fromVersionId, toVersionId, status, entries }: CarryOver) {
  const outcomes = entries.map(({ changeId, outcome }) => ({ changeId, outcome }))
  return { fromVersionId, toVersionId, status, outcomes }
}
