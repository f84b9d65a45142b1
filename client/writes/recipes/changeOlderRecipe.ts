import type { ThingId } from '@fendles/core/ids/recordId'
import type { WriteContext } from '../runWrite'
import { queueShoppingChange } from '../shopping/changeShoppingList'
import { patchThingAttributes } from '../things/thingDetails'
import { changeListedRecipe } from './changeListedRecipe'

type Build = Parameters<typeof patchThingAttributes>[1]['build']

/** Changes a recipe that has no versions yet. Its ingredients and steps are in its attributes. */
export async function changeOlderRecipe(
  ctx: WriteContext,
  { recipeId: thingId, build }: { recipeId: ThingId; build: Build },
): Promise<void> {
  const shopping = await changeListedRecipe(ctx, thingId, () =>
    patchThingAttributes(ctx, { thingId, build }),
  )
  await queueShoppingChange(ctx, shopping)
}
