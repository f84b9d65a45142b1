import type { ThingId } from '@fendles/core/ids/recordId'
import type { WriteContext } from '../runWrite'
import { queueShoppingChange } from '../shopping/changeShoppingList'
import { type EditAttributes, patchThingAttributes } from '../things/thingDetails'
import { changeListedRecipe } from './changeListedRecipe'

/** Changes a recipe that has no versions yet. Its ingredients and steps are in its attributes. */
export async function changeOlderRecipe(
  ctx: WriteContext,
  { recipeId: thingId, edit }: { recipeId: ThingId; edit: EditAttributes },
): Promise<void> {
  const shopping = await changeListedRecipe(ctx, thingId, () =>
    patchThingAttributes(ctx, { thingId, edit }),
  )
  await queueShoppingChange(ctx, shopping)
}
