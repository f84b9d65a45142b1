import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readDeviceState, readDeviceStatesWithPrefix } from '../../database/clientState'
import type { LibraryReader } from '../../database/port'

/** A change of a recipe that waits for the person to review refused ones. */
export type HeldChange = {
  opId: string
  entity: 'recipe_record' | 'recipe_action'
  entityId: string
  op: 'upsert' | 'delete'
  payload: unknown
  /** Why it couldn't be sent, or was refused. */
  error: string | null
}

const reviewSchema = z.object({
  refusals: z.array(
    z.object({
      op_id: z.string(),
      entity: z.enum(['recipe_record', 'recipe_action']),
      entity_id: z.string(),
      op: z.enum(['upsert', 'delete']),
      payload: z.string(),
      message: z.string().nullish(),
    }),
  ),
})

/**
 * The refused changes of a review that the person has open. It takes them out of the refused ones,
 * and notes for each how it was handled.
 */
export async function readReviewHeld(
  tx: LibraryReader,
  accountId: AccountId,
  recipeId: ThingId,
): Promise<HeldChange[]> {
  const screen = `recipe-review-screen:${JSON.stringify([accountId, recipeId])}`
  const reviewId = await readDeviceState(tx, screen)
  const name = `recipe-review:${JSON.stringify([accountId, recipeId, reviewId])}`
  const stored = parsedJson(await readDeviceState(tx, name))
  const { refusals = [] } = reviewSchema.safeParse(stored).data ?? {}
  const attempts = await readDeviceStatesWithPrefix(tx, `${name}:attempt:`)
  const isHandled = (opId: string) =>
    (attempts.get(`${name}:attempt:${opId}`) ?? 'started') !== 'started'
  return refusals
    .filter(({ op_id }) => !isHandled(op_id))
    .map(({ op_id, entity_id, message, payload, ...rest }) => ({
      ...rest,
      opId: op_id,
      entityId: entity_id,
      payload: parsedJson(payload),
      error: message ?? null,
    }))
    .filter(({ payload }) => payload !== null)
}
