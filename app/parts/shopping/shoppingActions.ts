import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  changeShoppingList,
  type ShoppingPlan,
} from '@fendles/client/writes/shopping/changeShoppingList'
import { planPutBack } from '@fendles/core/shopping/putBack'
import { tellWithUndo } from '../../base/frame/changeWithUndo'
import { succeedsOrTells } from '../../base/frame/succeedsOrTells'
import { SHOPPING_WORDING } from './shoppingWording'

/** Says whether it was saved; a failure has been told by then. */
export function changeList(client: LibraryClient, plan: ShoppingPlan): Promise<boolean> {
  return succeedsOrTells(client.write(changeShoppingList, plan), SHOPPING_WORDING.couldNotSave)
}

/** Takes something off the list, and offers to put it back. */
export async function takeOff(
  client: LibraryClient,
  { plan, did }: { plan: ShoppingPlan; did: string },
): Promise<boolean> {
  const changing = client.write(changeShoppingList, plan)
  if (!(await succeedsOrTells(changing, SHOPPING_WORDING.couldNotSave))) return false
  const change = await changing
  const undo = () => client.write(changeShoppingList, (context) => planPutBack(change, context))
  // A second tap finds nothing more to take off, and must not cover the way back of the first.
  if (change.writes.length > 0) tellWithUndo({ did, undo })
  return true
}
