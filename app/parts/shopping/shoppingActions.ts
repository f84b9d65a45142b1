import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  changeShoppingList,
  type ShoppingPlan,
} from '@fendles/client/writes/shopping/changeShoppingList'
import { planUndoRemoval } from '@fendles/core/shopping/undoRemoval'
import { tellWithUndo } from '../../base/frame/changeWithMessage'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { SHOPPING_WORDING } from './shoppingWording'

export function changeList(client: LibraryClient, plan: ShoppingPlan): Promise<boolean> {
  return succeedsOrShowsError(client.write(changeShoppingList, plan), SHOPPING_WORDING.couldNotSave)
}

export async function removeFromListWithUndo(
  client: LibraryClient,
  { plan, did }: { plan: ShoppingPlan; did: string },
): Promise<boolean> {
  const changing = client.write(changeShoppingList, plan)
  if (!(await succeedsOrShowsError(changing, SHOPPING_WORDING.couldNotSave))) return false
  const change = await changing
  const undo = () => client.write(changeShoppingList, (context) => planUndoRemoval(change, context))
  // A second tap has nothing left to remove, and must not hide the Undo button of the first.
  if (change.writes.length > 0) tellWithUndo({ did, undo })
  return true
}
